import { useState } from 'react';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { Checkbox } from '../../../../renderer/ui/controls/checkbox.tsx';
import { notify } from '../../../../renderer/ui/notices/notify.ts';
import { ZeluToaster } from '../../../../renderer/ui/notices/toaster.tsx';
import { Row } from '../row.tsx';

const wait = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

function failToSave() {
  let tries = 0;
  const save = async () => {
    await wait(300);
    if (++tries < 2) throw new Error('Still offline');
  };
  notify.error('The recap could not be saved', {
    id: 'save',
    description: 'Zelu is offline. Your text is still here.',
    action: { label: 'Retry', onClick: save },
  });
}

const NOTICES = {
  Default: () => notify.show('Zelu is listening'),
  Info: () => notify.info('3 new results'),
  Success: () => notify.success('Recap saved', { description: 'Hiring sync · 2 files', action: { label: 'Open', onClick: () => {} } }),
  Warning: () => notify.warning('Your microphone is muted'),
  Failure: failToSave,
  Loading: () => notify.loading('Sending the recap', { id: 'send' }),
  'Its result': () => notify.success('Recap sent', { id: 'send', description: 'Ana and 2 others will get it' }),
  'Whole notice': () => notify.info('Ana shared a routine', { description: 'Press to see it', onActivate: () => notify.success('Opened') }),
  Long: () => notify.info(`${'A long text that says much, and says it at length. '.repeat(6)}`, { closable: false }),
  'Without end': () => notify.warning('Zelu needs access to your calendar', { duration: 0 }),
};

export function Notices() {
  const [countsWithoutFocus, setCountsWithoutFocus] = useState(false);
  return (
    <>
      <Row label="Each button tells something">
        {Object.entries(NOTICES).map(([name, show]) => (
          <Button key={name} onClick={show}>
            {name}
          </Button>
        ))}
      </Row>
      <Row label="As in a window that is shown without the focus">
        <Checkbox
          label="Count without the focus"
          checked={countsWithoutFocus}
          onToggle={() => setCountsWithoutFocus(!countsWithoutFocus)}
        />
        Count without the focus
      </Row>
      <ZeluToaster countsWithoutFocus={countsWithoutFocus} />
    </>
  );
}
