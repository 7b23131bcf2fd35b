import { useState } from 'react';
import {
  RoutineConnectorsGroup,
  RoutineInfoGroup,
  RoutineReferencesGroup,
  RoutineSettingsRows,
} from '../../../../renderer/routines/details/info-groups.tsx';
import { RoutineInfoPanel } from '../../../../renderer/routines/details/info-panel.tsx';
import { RoutineInstructionsGroup } from '../../../../renderer/routines/details/instructions-group.tsx';
import type { SidekickEntry } from '../../../../renderer/routines/models.ts';
import { connectorBrandIcon } from '../../../../renderer/ui/brands/connector-icons.tsx';
import { Row } from '../row.tsx';
import './routines.css';

const ROUTINE: SidekickEntry = {
  ...{ id: '1', name: 'Morning briefing', goal: '', icon: 'sun', iconUrl: '', status: 'active', isBuiltin: false },
  ...{ createdAt: 0, updatedAt: 0, lastRunAt: null, triggerText: 'Every weekday at 8:00 am' },
};
const TEXT = 'Every weekday at 8, tell me what is due and whom I meet. Start with what is due.';
const LONG = `${TEXT} For each meeting, quote what was left open last time. Keep it to ten lines. `.repeat(4);
const REFERENCES = [
  { ref: 'goals', title: 'Quarter goals' },
  { ref: 'role', title: 'Role outline' },
];
const CONNECTORS = [
  { key: 'slack', name: 'Slack', icon: connectorBrandIcon('slack'), connected: true },
  { key: 'gmail', name: 'Gmail', icon: connectorBrandIcon('gmail'), connected: false },
  { key: 'own', name: 'Own app', connected: true },
];
const nothing = () => {};
const controls = { onClose: nothing, onShare: nothing };

export function Routines() {
  const [text, setText] = useState(LONG);
  const [note, setNote] = useState('Ask Tom first');
  const [showsOnTimeline, setShowsOnTimeline] = useState(true);
  const save = (change: (text: string) => void) => (text: string) => {
    change(text);
    return true;
  };
  const settings = (
    <RoutineInfoGroup title="Settings" plain>
      <RoutineSettingsRows
        notifications="off"
        onNotifications={nothing}
        showOnTimeline={showsOnTimeline}
        onShowOnTimeline={setShowsOnTimeline}
      />
    </RoutineInfoGroup>
  );
  return (
    <Row label="Details">
      <div className="kit-routine">
        <RoutineInfoPanel sidekick={ROUTINE} instructions={{ text, onSave: save(setText) }} controls={controls}>
          <RoutineReferencesGroup title="References" references={REFERENCES} onOpen={nothing} onAdd={nothing} />
          <RoutineConnectorsGroup title="Connector" connectors={CONNECTORS} onConnect={nothing} />
          {settings}
        </RoutineInfoPanel>
      </div>
      <div className="kit-routine">
        <RoutineInfoPanel sidekick={{ ...ROUTINE, status: 'paused', triggerText: '' }} instructions={{ text: TEXT }} controls={controls}>
          <RoutineInstructionsGroup title="Notes" text={note} onSave={save(setNote)} quiet />
          <RoutineInfoGroup title="Facts">
            <RoutineReferencesGroup title="References" references={REFERENCES} onOpen={nothing} onAdd={nothing} fact />
            <RoutineConnectorsGroup title="Connector" connectors={CONNECTORS} onConnect={nothing} fact />
          </RoutineInfoGroup>
          <RoutineReferencesGroup title="References" references={[]} onOpen={nothing} />
        </RoutineInfoPanel>
      </div>
    </Row>
  );
}
