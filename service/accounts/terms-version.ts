/**
 * The year and month of the legal documents. An account keeps the version that it agreed to, so a new one asks everybody
 * again: change it only with the documents.
 */
export const TERMS_VERSION = '2026-12'
