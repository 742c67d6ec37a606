import type { Express } from 'express'
import { documentPage } from './document.ts'
import { eula } from './eula.ts'
import { operatorTexts } from './operator-texts.ts'
import { privacy } from './privacy.ts'
import { terms } from './terms.ts'

/** On every server, with accounts or without: a link to the terms never leads nowhere. */
export function mountLegal(app: Pick<Express, 'get'>): void {
  for (const write of [eula, privacy, terms]) {
    const { address } = write(operatorTexts())
    app.get(address, (_request, response) => {
      response.type('html').send(documentPage(write(operatorTexts())).html)
    })
  }
}
