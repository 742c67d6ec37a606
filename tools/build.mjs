// `npm run build`: makes this copy ready to start, while another one may still be running.
import { build, checkNode, install } from './prepare.mjs'

checkNode()
install()
build()
