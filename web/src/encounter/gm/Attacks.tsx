import type { CombatantView } from '../../../../protocol/index.ts'
import { formatModifier } from '../../sheet/labels.ts'
import { Button } from '../../ui/Button.tsx'
import './Attacks.css'

type Action = NonNullable<CombatantView['creature']>['actions'][number]

/** What a monster can roll at whoever is aimed at. */
export function Attacks({
  actions,
  target,
  onRoll,
}: {
  actions: Action[]
  target: string | undefined
  onRoll: (index: number, part: 'attack' | 'damage') => void
}) {
  const rolled = actions.filter(({ attack, damage }) => attack || damage)
  if (rolled.length === 0) return null
  return (
    <ul className="attacks">
      {rolled.map(({ index, name, attack, damage, save }) => (
        <li key={index}>
          <b>{name}</b>
          <span>
            {attack && (
              <Button
                asks
                size="small"
                title={target ? `Attack ${target}` : 'Roll the attack (no target)'}
                onClick={() => onRoll(index, 'attack')}
              >
                Attack {formatModifier(attack.bonus)}
              </Button>
            )}
            {damage && (
              <Button
                asks
                size="small"
                title={save ? `${save.ability} save, DC ${save.dc}` : 'Damage'}
                onClick={() => onRoll(index, 'damage')}
              >
                {save ? `${save.ability.slice(0, 3)} save DC ${save.dc}` : 'Damage'}{' '}
                <small>{damageText(damage)}</small>
              </Button>
            )}
          </span>
        </li>
      ))}
    </ul>
  )
}

/** Nothing for what hurts nobody and is only saved against. */
function damageText(damage: { dice: string; type: string }[]): string {
  const rolled = damage.filter(({ dice }) => dice !== '0')
  const dice = rolled.map((part) => part.dice).join('+')
  return `${dice} ${rolled.map(({ type }) => type.toLowerCase()).join(' + ')}`
}
