import { useState } from 'react';
import { FeedRoutineConfirmation, type FeedRoutineConfirmationProps } from '../../../../renderer/home/suggestions/confirmation-dialog.tsx';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { Row } from '../row.tsx';

const REVIEW: Omit<FeedRoutineConfirmationProps, 'onConfirm' | 'onReload' | 'onClose'> = {
  source: 'Prepares each meeting an hour before',
  routine: {
    name: 'Before you meet',
    iconUrl: '',
    instructions: 'Write down who comes, what you came to last time and what is still open.',
    when: 'An hour before each meeting',
    references: ['Meeting notes.md', 'Budget.xlsx'],
    connectors: ['Google Calendar'],
  },
  ...{ loading: false, submitting: false, authorizing: false, needsConnector: false, canConfirm: true, needsReload: false },
};

const STATES: Readonly<Record<string, Partial<FeedRoutineConfirmationProps>>> = {
  Waiting: { routine: null, loading: true, canConfirm: false, needsReload: true },
  Review: {},
  Confirming: { submitting: true, canConfirm: false },
  'Needs an app': { needsConnector: true },
  Authorizing: { authorizing: true, canConfirm: false },
  Stale: { canConfirm: false, needsReload: true, error: 'This content has changed. Refresh and open it again.' },
  Failed: { routine: null, canConfirm: false, needsReload: true, error: 'Couldn’t load your home' },
};

export function SuggestedRoutine() {
  const [shown, show] = useState('');
  const close = () => show('');
  return (
    <Row label="Turning on what home suggests">
      {Object.keys(STATES).map((name) => (
        <Button key={name} onClick={() => show(name)}>
          {name}
        </Button>
      ))}
      {/* Nothing else closes it while it is busy. */}
      {shown && <FeedRoutineConfirmation {...REVIEW} {...STATES[shown]} onConfirm={close} onReload={close} onClose={close} />}
    </Row>
  );
}
