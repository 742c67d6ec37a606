// What browsers lack, by the published tables of what each version brought.
import tables from '@mdn/browser-compat-data/forLegacyNode'
import { OLDEST } from '../web/oldest-browsers.mjs'

export { tables }

/** In the tables a phone's browser has a name of its own. */
const ON_PHONES = { chrome: 'chrome_android', firefox: 'firefox_android', safari: 'safari_ios' }

/** Which browsers of these versions lack something that the tables have an entry for. */
export function lacking(entry, versions = OLDEST) {
  return Object.entries(versions).flatMap(([browser, version]) =>
    [browser, ON_PHONES[browser]].filter(
      (name) => name && !knows([entry.__compat.support[name]].flat(), version),
    ),
  )
}

const knows = (stages, version) =>
  stages.some(
    (stage) =>
      // Some brought it under another name first, or for those who switched it on.
      !(stage?.prefix || stage?.alternative_name || stage?.flags) &&
      isBy(stage?.version_added, version) &&
      !isBy(stage?.version_removed, version),
  )

/** The tables say "preview" for what hasn't come yet, and "≤79" where nobody knows exactly. */
const isBy = (added, version) =>
  typeof added === 'string' &&
  added !== 'preview' &&
  added.replace('≤', '').localeCompare(version, 'en', { numeric: true }) <= 0
