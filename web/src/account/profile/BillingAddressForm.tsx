import { type FormEvent, useState } from 'react'
import type { PostalAddress, PublicAccount } from '../../../../protocol/accounts.ts'
import { ADDRESS_LENGTHS } from '../../../../protocol/index.ts'
import { ask } from '../../service/post-json.ts'
import { Button } from '../../ui/Button.tsx'
import { Field } from '../../ui/Field.tsx'
import { useAsked } from '../../ui/use-asked.ts'
import { FormProblem } from '../forms/FormProblem.tsx'
import { RevealPasswordField } from '../forms/RevealPasswordField.tsx'
import { reloadAccount } from './reload-account.ts'

interface Part {
  key: keyof PostalAddress
  label: string
  /** By which a browser fills it in. */
  hint: string
  required?: true
}

const PARTS: readonly Part[] = [
  { key: 'name', label: 'Name to address it to', hint: 'name', required: true },
  { key: 'line1', label: 'Address', hint: 'address-line1', required: true },
  { key: 'line2', label: 'Address line 2 (optional)', hint: 'address-line2' },
  { key: 'city', label: 'City or town (optional)', hint: 'address-level2' },
  { key: 'region', label: 'State, province or region (optional)', hint: 'address-level1' },
  { key: 'postcode', label: 'Postcode or ZIP (optional)', hint: 'postal-code' },
  { key: 'country', label: 'Country', hint: 'country-name', required: true },
]

const EMPTY: PostalAddress = {
  name: '',
  line1: '',
  line2: '',
  city: '',
  region: '',
  postcode: '',
  country: '',
}

/** Where bills go. It is never shown again without the password. */
export function BillingAddressForm({
  account,
  onAccount,
  onNotice,
}: {
  account: PublicAccount
  onAccount: (account: PublicAccount) => void
  onNotice: (notice: string) => void
}) {
  const [editing, setEditing] = useState(!account.hasAddress)
  const [address, setAddress] = useState(EMPTY)
  const [password, setPassword] = useState('')
  const { busy, problem, ask: during } = useAsked()

  async function show(event: FormEvent) {
    event.preventDefault()
    const answer = await during(() =>
      ask('/api/auth/address/view', { password }, 'That password doesn’t match.'),
    )
    setPassword('')
    if ('error' in answer) return
    setAddress({ ...EMPTY, ...answer.address })
    setEditing(true)
  }
  async function remove() {
    const answer = await during(() => ask('/api/auth/address/remove', {}))
    if (!('error' in answer)) await done('Your billing address has been removed.')
  }
  async function save(event: FormEvent) {
    event.preventDefault()
    const answer = await during(() => ask('/api/auth/address', { address }))
    if (!('error' in answer)) await done('Your billing address is saved. It stays private.')
  }
  async function done(notice: string) {
    await reloadAccount(onAccount)
    setEditing(false)
    setAddress(EMPTY)
    onNotice(notice)
  }

  if (account.hasAddress && !editing) {
    return (
      <form className="account-form" onSubmit={show}>
        <p>
          An address is on file. It’s private — no other player can see it, and it’s only ever used
          for billing and tax.
        </p>
        <RevealPasswordField
          label="Your password, to see or change it"
          autoComplete="current-password"
          value={password}
          onChange={setPassword}
        />
        <FormProblem>{problem}</FormProblem>
        <div className="profile-actions">
          <Button type="submit" off={busy} disabled={!password}>
            {busy ? 'Checking…' : 'Show it'}
          </Button>
          <Button look="remove" off={busy} onClick={remove}>
            Remove it
          </Button>
        </div>
      </form>
    )
  }
  return (
    <form className="account-form" onSubmit={save}>
      <p>
        Only needed to buy a membership or anything else paid. It stays private: no other player can
        see it, and it’s only ever used for billing and tax.
      </p>
      {PARTS.map(({ key, label, hint, required }) => (
        <Field key={key} label={label}>
          <input
            className="input"
            required={required}
            maxLength={ADDRESS_LENGTHS[key]}
            autoComplete={hint}
            value={address[key]}
            onChange={(event) => setAddress({ ...address, [key]: event.target.value })}
          />
        </Field>
      ))}
      <FormProblem>{problem}</FormProblem>
      <Button type="submit" look="main" off={busy}>
        {busy ? 'Saving…' : 'Save address'}
      </Button>
    </form>
  )
}
