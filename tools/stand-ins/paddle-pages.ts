// What people see of the pretended processor: its checkout, as a frame over the service's page, and the pages on which
// they look after a subscription.
import type { Express } from 'express'
import type { Purchase, Subscription } from './paddle-sales.ts'

const CHECKOUT_SCRIPT = `window.Paddle = {
  Environment: { set() {} },
  Initialize() {},
  Checkout: { open({ transactionId }) {
    const frame = document.createElement('iframe')
    frame.title = 'Checkout'
    frame.src = 'https://sandbox-buy.paddle.com/pay/' + transactionId
    frame.style = 'position: fixed; inset: 0; width: 100%; height: 100%; border: 0'
    addEventListener('message', ({ data }) => data === 'close' && frame.remove())
    document.body.append(frame)
  } },
}`

const page = (words: string, ...buttons: string[]) => `<!doctype html>
<html lang="en"><title>Pretend Paddle</title>
<body style="display: grid; place-content: center; min-height: 90vh; background: #fff; font: 1.1rem system-ui">
<form method="post"><p>${words}</p>
${buttons.map((each) => `<button name="pressed" value="${each}">${each}</button>`).join(' ')}</form>
<p><button onclick="parent.postMessage('close', '*')">Close</button></p>`

const REFUSED = 'Pay with a refused card'

export function mountPages(
  app: Express,
  {
    purchases,
    subscriptions,
    pay,
    changeCard,
  }: {
    purchases: ReadonlyMap<string, Purchase>
    subscriptions: ReadonlyMap<string, Subscription>
    pay(bought: Purchase): void
    changeCard(subscription: Subscription): void
  },
): void {
  app.get('/paddle/v2/paddle.js', (_, response) => {
    response.type('js').send(CHECKOUT_SCRIPT)
  })

  app.all('/pay/:id', ({ params, body }, response) => {
    const bought = purchases.get(params.id)
    const pressed = body?.pressed
    if (bought && !bought.paid && pressed === 'Pay') pay(bought)
    if (!bought) response.status(404).send(page('No such transaction.'))
    else if (bought.paid) response.send(page('Paid. Thank you!'))
    else if (pressed === REFUSED) response.send(page('Your card was declined.', 'Pay', REFUSED))
    else response.send(page(`One ${bought.priceId}, please.`, 'Pay', REFUSED))
  })

  app.all('/portal/:id/:what', ({ params, body }, response) => {
    const subscription = subscriptions.get(params.id)
    if (!subscription) return response.status(404).send(page('No such subscription.'))
    if (body?.pressed === 'Change card') changeCard(subscription)
    if (body?.pressed === 'Cancel') subscription.cancels = true
    const { card, cancels } = subscription
    if (params.what === 'card') response.send(page(`You pay with ${card}.`, 'Change card'))
    else if (cancels) response.send(page('It won’t renew.'))
    else response.send(page('It renews.', 'Cancel'))
  })
}
