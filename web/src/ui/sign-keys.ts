/** The keyboard for a number that may have a sign: on an iPhone’s numeric one there is no minus, and no plus. */
export const signKeys = () => (navigator.userAgent.includes('iPhone') ? 'text' : 'numeric')
