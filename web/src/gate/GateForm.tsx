import { type FormEvent, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { MAX_SEAT_NAME } from '../../../protocol/index.ts'
import { AccountBar, type OnAccount } from '../account/AccountBar.tsx'
import { isOwnComputer } from '../service/address.ts'
import { relayCodeFromPath } from '../service/relay.ts'
import type { TableOptions } from '../settings/TableOptionsForm.tsx'
import { useGameSystems } from '../settings/use-game-systems.ts'
import { holdsEditorKey } from '../stored/editor-key.ts'
import { adoptSeatCode } from '../stored/seat-token.ts'
import type { TableHandle } from '../table/handle.ts'
import type { Profile } from '../table/profile.ts'
import { Button } from '../ui/Button.tsx'
import { ColourSwatches } from '../ui/ColourSwatches.tsx'
import { Field } from '../ui/Field.tsx'
import { accountsAs, NO_ACCOUNTS } from './accounts.ts'
import { CustomColour } from './CustomColour.tsx'
import { choiceFor, choose, NO_CHOICE } from './choice.ts'
import { gameIdFromUrl } from './game-url.ts'
import { HostPanel } from './HostPanel.tsx'
import { PasswordField } from './PasswordField.tsx'
import { ResendLinkButton } from './ResendLinkButton.tsx'
import { ServerBrowser } from './ServerBrowser.tsx'
import { type OnPick, type PickedGame, type SitDown, whatToJoin } from './sit-down.ts'

const NEW_GAME: Omit<TableOptions, 'systemId'> = {
  name: '',
  password: '',
  maxPlayers: null,
  listed: true,
  shareContent: false,
}

export function GateForm({
  profile,
  table,
  onSitDown,
}: {
  profile: Profile
  table: TableHandle
  onSitDown: SitDown
}) {
  const [accounts, setAccounts] = useState(NO_ACCOUNTS)
  const status = table.use((state) => state.status)
  const error = table.use((state) => state.error)
  const refusalCode = table.use((state) => state.errorCode)

  const [wanted, setWanted] = useState(() => gameIdFromUrl())
  const [name, setName] = useState(profile.name)
  const nameField = useRef<HTMLInputElement>(null)
  const [color, setColor] = useState(profile.color)
  const [seatCode, setSeatCode] = useState('')
  const [choice, setChoice] = useState(() => choiceFor(wanted))
  const [remember, setRemember] = useState(true)
  const [problem, setProblem] = useState('')
  /** Whether the last refusal was about another game than the one now in hand. */
  const [movedOn, setMovedOn] = useState(false)

  const [hosting, setHosting] = useState(() =>
    new URLSearchParams(window.location.search).has('host'),
  )
  const [newGame, setNewGame] = useState<TableOptions>({
    ...NEW_GAME,
    systemId: profile.systemId ?? '',
  })
  const systems = useGameSystems()
  const known = !systems || systems.some(({ id }) => id === newGame.systemId)
  const systemId = known ? newGame.systemId : (systems[0]?.id ?? '')

  const hear: OnAccount = (account, config) => {
    setAccounts(accountsAs(account, config))
    const field = nameField.current
    if (!account || !field || field.value.trim()) return
    // Selected as it comes: whoever begins to type at that moment means another name, not a longer one.
    flushSync(() => setName(account.username))
    field.select()
  }
  const refusal = movedOn ? '' : error
  // A game that nobody listed says only by its refusal that it has a password.
  const passwordRefused = status === 'denied' && /password/i.test(refusal)
  // Whoever was turned away on the way back to their table has picked none here.
  const game = choice.game ?? (passwordRefused ? choiceFor(profile.room).game : null)
  const { password } = choice
  const pick: OnPick = (next) => {
    if (next.id !== game?.id) setMovedOn(true)
    setChoice(choose(next, choice))
    setProblem('')
  }
  function host() {
    setHosting(true)
    setProblem('')
    setMovedOn(true)
    setWanted(null)
    setChoice(NO_CHOICE)
  }
  function submit(event: FormEvent) {
    event.preventDefault()
    const wish = whatToJoin({
      name,
      color,
      seatCode,
      systemId,
      hosting: hosting ? newGame : null,
      picked: game,
      password,
      rememberPassword: remember,
      username: accounts.account?.username,
    })
    setProblem('error' in wish ? wish.error : '')
    if ('error' in wish) return
    adoptSeatCode(seatCode, wish.room)
    setMovedOn(false)
    onSitDown(wish, hosting ? newGame.shared : [])
  }

  // Whoever was given a game's code has been let in already.
  const locked = game?.locked === true && relayCodeFromPath() === null
  const connecting = status === 'connecting'
  return (
    <>
      <AccountBar onAccount={hear} />
      <form className="gate-form" onSubmit={submit} onChange={() => setProblem('')}>
        <Field label="Your name">
          <input
            ref={nameField}
            className="input"
            // biome-ignore lint/a11y/noAutofocus: it is what this page is for
            autoFocus
            maxLength={MAX_SEAT_NAME}
            placeholder="Thorin"
            autoComplete="off"
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </Field>
        {hosting ? (
          <HostPanel
            options={{ ...newGame, systemId }}
            systems={systems ?? []}
            allowance={accounts.allowance}
            signedIn={accounts.account !== null}
            onChange={setNewGame}
            onCancel={() => setHosting(false)}
          />
        ) : (
          <ServerBrowser
            name={name}
            selected={game?.id ?? null}
            wanted={wanted}
            accounts={accounts}
            onPick={pick}
            onHost={host}
          />
        )}
        {!hosting && game && (passwordRefused || (locked && !choice.fromMemory)) && (
          <PasswordField
            game={game.name || game.id}
            refused={passwordRefused}
            password={password}
            // Whoever types one has been asked for it, also where no list tells of a lock.
            onPassword={(typed) =>
              setChoice({ game: { ...game, locked: true }, password: typed, fromMemory: false })
            }
            remember={remember}
            onRemember={setRemember}
          />
        )}
        <ColourSwatches chosen={color} onChoose={setColor}>
          <CustomColour chosen={color} onChoose={setColor} />
        </ColourSwatches>
        <details className="gate-seat-code">
          <summary>Played here before on another device?</summary>
          <Field
            label="Your seat code"
            hint="You’ll sit in your old seat, with your character. Use the same name you had."
          >
            <input
              className="input"
              placeholder="Paste it from the other device"
              autoComplete="off"
              spellCheck={false}
              value={seatCode}
              onChange={(event) => setSeatCode(event.target.value)}
            />
          </Field>
        </details>
        <div className="gate-submit">
          <Button type="submit" look="main" disabled={connecting}>
            {connecting ? 'Finding the game…' : submitWords(hosting, game)}
          </Button>
          {(problem || refusal) && (
            <p className="gate-problem" role="alert">
              {problem || refusal}
            </p>
          )}
          {!problem && refusal && refusalCode === 'confirm-email' && <ResendLinkButton />}
          {!problem && refusal && refusalCode === 'name-taken' && (
            <p className="gate-small">
              No code? Sit down under another name, and the GM can give you your old seat.
              {isOwnComputer() &&
                !holdsEditorKey() &&
                ' If you are the GM, open the first address in the server’s window instead.'}
            </p>
          )}
        </div>
      </form>
    </>
  )
}

function submitWords(hosting: boolean, game: PickedGame | null): string {
  if (hosting) return 'Start the game'
  return game ? `Join ${game.name || game.id}` : 'Take a seat'
}
