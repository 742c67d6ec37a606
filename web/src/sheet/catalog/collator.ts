/** Making one is slow, so all texts of a sheet are put in order by this one. */
export const collator = new Intl.Collator()
