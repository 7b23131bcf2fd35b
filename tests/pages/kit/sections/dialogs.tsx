import { useState } from 'react';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { Input, Textarea } from '../../../../renderer/ui/controls/field.tsx';
import { ZeluAlertHost } from '../../../../renderer/ui/dialogs/alert-host.tsx';
import { type ConfirmOptions, confirm, promptText, runAlertAction } from '../../../../renderer/ui/dialogs/alert-queue.ts';
import { DialogChrome } from '../../../../renderer/ui/dialogs/dialog-chrome.tsx';
import { DropdownMenu } from '../../../../renderer/ui/menus/dropdown-menu.tsx';
import { notify } from '../../../../renderer/ui/notices/notify.ts';
import { Row } from '../row.tsx';

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

const LONG_QUOTE = 'The rollout moves to Thursday, and Ana checks the figures with finance first. '.repeat(26).slice(0, 2000);

const CONFIRMS: Record<string, ConfirmOptions> = {
  Confirm: { title: 'Leave without saving?', description: 'Your changes to this recap will be lost.', confirmLabel: 'Leave' },
  Danger: {
    title: 'Delete “Hiring sync”?',
    description: 'The recap, its transcript and 2 files will be gone for good.',
    confirmLabel: 'Delete',
    tone: 'danger',
  },
  'Link and option': {
    title: 'Open this address in your browser?',
    description: `https://example.com/a-very-long-address/${'segment-'.repeat(12)}`,
    confirmLabel: 'Open',
    layout: 'spacious',
    link: { label: 'Why Zelu asks', onOpen: () => notify.info('Because it leads outside') },
    option: { label: 'Don’t ask again for this address', defaultChecked: true },
    action: async (checked) => {
      await wait(800);
      notify.success(checked ? 'Opened, and remembered' : 'Opened');
    },
  },
  'Long text': { title: 'Delete this note?', description: LONG_QUOTE, confirmLabel: 'Delete', tone: 'danger' },
};

export function Dialogs() {
  const [answers, setAnswers] = useState('none');
  const [open, setOpen] = useState('');
  const [busy, setBusy] = useState(false);
  const [period, setPeriod] = useState('week');

  const ask = async (...questions: Promise<unknown>[]) => {
    const results = await Promise.allSettled(questions);
    setAnswers(results.map((each) => (each.status === 'fulfilled' ? JSON.stringify(each.value) : each.reason.message)).join(', '));
  };
  const close = () => setOpen('');
  const save = async () => {
    setBusy(true);
    await wait(800);
    setBusy(false);
    close();
  };
  return (
    <>
      <Row label={`Questions. Last answers: ${answers}`}>
        {Object.entries(CONFIRMS).map(([name, options]) => (
          <Button key={name} onClick={() => ask(confirm(options))}>
            {name}
          </Button>
        ))}
        <Button onClick={() => ask(confirm({ title: 'First question?' }), confirm({ title: 'Second question?', tone: 'danger' }))}>
          Two at once
        </Button>
        <Button onClick={() => ask(promptText({ title: 'Rename this chat', defaultValue: 'Weekly planning', selectDefaultValue: true }))}>
          Prompt
        </Button>
        <Button onClick={() => ask(promptText({ title: 'What should Zelu remember?', placeholder: 'A fact about you', multiline: true }))}>
          Long prompt
        </Button>
        <Button onClick={() => ask(runAlertAction({ title: 'Finishing the task', action: () => wait(1500), timeoutMs: 1000 }))}>
          Progress
        </Button>
      </Row>
      <Row label="Dialogs">
        {['With fields', 'With a footer', 'Untitled'].map((name) => (
          <Button key={name} onClick={() => setOpen(name)}>
            {name}
          </Button>
        ))}
      </Row>
      <DialogChrome
        open={open === 'With fields'}
        onClose={close}
        title="New routine"
        description="Zelu does this job for you on a schedule."
        closeHint="Close"
      >
        <Input aria-label="Name" placeholder="Name" />
        <Textarea aria-label="Job" placeholder="What should happen?" fixedHeight="medium" />
        <DropdownMenu
          label="Period"
          value={period}
          onValueChange={setPeriod}
          size="md"
          align="start"
          options={[
            { key: 'day', label: 'Every day' },
            { key: 'week', label: 'Every week' },
          ]}
        />
      </DialogChrome>
      <DialogChrome
        open={open === 'With a footer'}
        onClose={close}
        title="Edit the note"
        size="sm"
        busy={busy}
        footer={
          <>
            <Button tone="danger" onClick={() => ask(confirm({ title: 'Delete the note?', tone: 'danger' }))} disabled={busy}>
              Delete note
            </Button>
            <Button onClick={close} disabled={busy}>
              Cancel
            </Button>
            <Button variant="primary" onClick={save} pending={busy}>
              Save
            </Button>
          </>
        }
      >
        <Textarea aria-label="Note" defaultValue="Ask Ana about the figures" />
      </DialogChrome>
      <DialogChrome open={open === 'Untitled'} onClose={close} label="A picture" size="sm">
        <p>This dialog has a name, but no visible title.</p>
      </DialogChrome>
      <ZeluAlertHost />
    </>
  );
}
