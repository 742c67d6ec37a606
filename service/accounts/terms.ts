/** The version of the terms that somebody accepts today. */
export const TERMS_VERSION = '1'
