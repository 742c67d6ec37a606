/*
 * Runs the baseline report once, as a process of its own that tools/bench.mjs starts ahead of the
 * benchmarks.
 */
import { reportBaseline } from './measure.ts'

reportBaseline()
