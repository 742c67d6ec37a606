import { EditorSection, TextBox } from './boxes.tsx'
import { setMembers } from './entries.ts'
import type { FormKit } from './kit.ts'

const LICENCES = ['Just for my table', 'CC-BY-4.0', 'CC0-1.0', 'All rights reserved']

export function AboutSection({ kit }: { kit: FormKit }) {
  const box = (member: string) => ({
    kit,
    member,
    onChange: (text: string) => kit.change(setMembers({ [member]: text })),
  })
  return (
    <EditorSection title="About this game">
      <TextBox {...box('name')} label="Name" />
      <TextBox
        {...box('description')}
        label="What is it?"
        lines={3}
        placeholder="One or two sentences a player reads when choosing a game."
      />
      <div className="editor-thirds">
        <TextBox {...box('publisher')} label="Made by" />
        <TextBox {...box('version')} label="Version" />
        <TextBox
          {...box('license')}
          label="Licence"
          placeholder="Just for my table"
          suggestions={LICENCES}
        />
      </div>
    </EditorSection>
  )
}
