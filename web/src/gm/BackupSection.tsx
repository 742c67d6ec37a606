import { useState } from 'react'
import { type Refusal, refused } from '../../../protocol/index.ts'
import { serviceUrl } from '../service/address.ts'
import type { TableHandle } from '../table/handle.ts'
import { Button } from '../ui/Button.tsx'
import { FileButton } from '../ui/FileButton.tsx'
import { NewTabLink } from '../ui/NewTabLink.tsx'
import { PanelPart } from '../ui/PanelPart.tsx'
import { useAsked } from '../ui/use-asked.ts'
import { download, fetchBackup, restoreBackup } from './backup.ts'
import { handToCloud } from './cloud-hand-over.ts'

const PACKING = 'Packing up the game…'

export function BackupSection({ table }: { table: TableHandle }) {
  const tableId = table.use(({ room, roomId }) => room?.id ?? roomId)
  const { busy, problem, ask } = useAsked()
  const [status, setStatus] = useState('')

  async function run(doing: string, work: () => Promise<{ done: string } | Refusal>) {
    setStatus(doing)
    const answer = await ask(work)
    setStatus(refused(answer) ? '' : answer.done)
  }
  const save = () =>
    run(PACKING, async () => {
      const backup = await fetchBackup(tableId)
      if (refused(backup)) return backup
      download(backup)
      return { done: `Saved as ${backup.fileName}` }
    })
  const saveToCloud = () =>
    run(PACKING, async () => {
      const refusal = await handToCloud(() => fetchBackup(tableId))
      return refusal ?? { done: 'Press Save in the window that opened.' }
    })
  const restore = (file: File) => run(`Reading ${file.name}…`, () => restoreBackup(file))
  return (
    <PanelPart title="Back up this game">
      <div className="gm-buttons">
        <Button off={busy} onClick={save}>
          Save a copy
        </Button>
        <Button
          off={busy}
          title="Keep a copy on your Quorvell account (Pro and up)"
          onClick={saveToCloud}
        >
          ☁️ Save to my cloud
        </Button>
        <FileButton accept="application/json,.json" off={busy} onFile={restore}>
          Restore from a file
        </FileButton>
        <NewTabLink className="button" data-look="link" href={serviceUrl('/cloud')}>
          My cloud saves
        </NewTabLink>
      </div>
      <p className="hint">
        The file holds every character and every seat key — it is the game. Restoring always makes a
        new table, never overwriting this one.
      </p>
      {status && <p role="status">{status}</p>}
      {problem && (
        <p className="hint" role="alert">
          {problem}
        </p>
      )}
    </PanelPart>
  )
}
