import { operator } from '../../page-frame/brand.ts'

/** What the documents say of whoever runs the service, each as a part of the sentence that it stands in. */
export interface OperatorTexts {
  /** The party that an agreement is with, and who operates the service. */
  who: string
  /** A sentence about who makes the application. */
  maker: string
  /** What the service runs on: "this is …, not a data centre." */
  server: string
  /** A sentence about who runs the service. */
  summary: string
  /** What the service is: "that is the honest shape of …" */
  kind: string
}

export function operatorTexts(): OperatorTexts {
  const name = operator()
  return {
    who: name ?? 'the Quorvell team',
    maker: name ? `Quorvell is made by ${name}.` : 'Quorvell is made by a small team.',
    server: 'one computer that we look after ourselves',
    summary: name ? `The service is run by ${name}.` : 'The service is run by a small team.',
    kind: 'a small service on one computer',
  }
}
