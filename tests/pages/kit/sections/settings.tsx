import { useState } from 'react';
import type { MicrophonePermission } from '../../../../common/permissions.ts';
import type { SettingsControls } from '../../../../renderer/settings/controls.ts';
import { NO_READINGS } from '../../../../renderer/settings/general/sound-readings.ts';
import { SoundRecordingGroup } from '../../../../renderer/settings/general/sound-recording-group.tsx';
import { SystemPermissionsGroup } from '../../../../renderer/settings/general/system-permissions-group.tsx';
import { ToneGroup } from '../../../../renderer/settings/general/tone-group.tsx';
import type { ToneControls } from '../../../../renderer/settings/general/use-settings-tone.ts';
import {
  ControlGroup,
  ControlRow,
  DisabledReason,
  GroupStack,
  LinkRow,
  ListRow,
  SettingsEmptyNote,
  StatusValue,
} from '../../../../renderer/settings/rows.tsx';
import { SectionSkeleton } from '../../../../renderer/settings/section-skeleton.tsx';
import { Store } from '../../../../renderer/store.ts';
import { Avatar } from '../../../../renderer/ui/avatars/avatar.tsx';
import { Button } from '../../../../renderer/ui/controls/button.tsx';
import { Switch } from '../../../../renderer/ui/controls/switch.tsx';
import { Row } from '../row.tsx';

const nothing = () => {};
const LONG =
  'A text that is far too long for a single line of a row in the settings, and goes on and on until there is no room for it at all';

function Rows() {
  const [on, setOn] = useState(true);
  return (
    <GroupStack>
      <ControlGroup title="Control rows">
        <ControlRow label="Switch" help="What it is for.">
          <Switch label="Switch" checked={on} onChange={setOn} />
        </ControlRow>
        <ControlRow label="Saving" busy>
          <Switch label="Saving" checked saving onChange={nothing} />
        </ControlRow>
        <ControlRow label="Disabled, with a reason" help={LONG} disabled>
          <DisabledReason reason="Nobody else is signed in.">
            <Button size="field" disabled>
              Log out
            </Button>
          </DisabledReason>
        </ControlRow>
        {(['accent', 'warning', 'danger'] as const).map((tone) => (
          <ControlRow key={tone} label={`Status: ${tone}`}>
            <StatusValue tone={tone} text="Allowed" />
          </ControlRow>
        ))}
      </ControlGroup>
      {false}
      <ControlGroup title="Link rows">
        <LinkRow label="In Zelu" destination="internal" onClick={nothing} />
        <LinkRow label="Elsewhere" destination="external" onClick={nothing} />
        <LinkRow label="Busy" destination="external" busy onClick={nothing} />
      </ControlGroup>
      <ControlGroup title="List rows">
        <ListRow title="Opens" subtitle="One line" tone="neutral" leading={<Avatar size={36} name="Opens" />} pill="New" onOpen={nothing} />
        <ListRow
          title="Two lines"
          subtitle={LONG}
          subtitleLines={2}
          tone="warning"
          pill="Reauthorize"
          action={<Button size="field">Connect</Button>}
        />
        <ListRow title="All lines" subtitle={LONG} subtitleLines="all" tone="neutral" footer="What stands below." />
      </ControlGroup>
      <SettingsEmptyNote text="There is nothing here." />
    </GroupStack>
  );
}

const TONE: ToneControls = {
  draft: 'Keep it short.',
  dirty: false,
  loading: false,
  saving: false,
  loadFailed: false,
  onChange: nothing,
  onDiscard: nothing,
  onRetry: nothing,
  onSave: nothing,
};

const GRANTED = { accessibility: true, fullDiskAccess: true, screenRecording: true, systemAudio: true, systemAudioSupported: true };

const NATIVE: SettingsControls['permissions'] = {
  readings: new Store(NO_READINGS),
  ...{ requestingMicrophone: false, onRequestMicrophone: nothing, onOpenMicrophoneSettings: nothing, onOpenSystemAudioSettings: nothing },
  ...{ systemAudioStatus: 'active', levelProbe: null, canRunLevelProbe: true, onRunLevelProbe: nothing, onRecheckSystemAudio: nothing },
  ...{ canEditCaptureSources: true, captureSourcesLocked: false, savingCaptureSource: null, onSetCaptureSource: nothing },
  captureSources: { captureMicrophoneEnabled: true, captureSystemAudioEnabled: true },
  ...{ selectedInputDevice: null, canSelectInputDevice: true, inputDeviceLocked: false, onSelectInputDevice: nothing },
  inputDevices: [{ uid: 'desk', name: 'Desk microphone', isDefault: true }],
  ...{ voiceEnhancementEnabled: true, savingVoiceEnhancement: false, onSetVoiceEnhancement: nothing },
  ...{ systemPermissions: GRANTED, systemPermissionBusy: null, onGrantSystemPermission: nothing },
};

const NATIVE_STATES: readonly [Partial<typeof NATIVE>, MicrophonePermission['status']][] = [
  [{ systemAudioStatus: 'inactive' }, 'denied'],
  [{ systemPermissions: { ...GRANTED, accessibility: false, systemAudio: false }, systemPermissionBusy: 'accessibility' }, 'granted'],
  [{ savingCaptureSource: 'captureMicrophoneEnabled', savingVoiceEnhancement: true, systemAudioStatus: 'unknown' }, 'notDetermined'],
  [{ canEditCaptureSources: false, canSelectInputDevice: false, inputDevices: [], systemPermissions: null }, 'systemManaged'],
];

export function Settings() {
  return (
    <>
      <Row label="Rows">
        <div className="kit-settings">
          <Rows />
        </div>
      </Row>
      <Row label="Tone">
        {[
          { loading: true, draft: '' },
          { dirty: true, saving: true },
          { dirty: true, error: 'Couldn’t save.' },
          { loadFailed: true, draft: '', error: 'Couldn’t load.' },
        ].map((state) => (
          <div key={JSON.stringify(state)} className="kit-settings">
            <ToneGroup tone={{ ...TONE, ...state }} />
          </div>
        ))}
      </Row>
      <Row label="Permissions and recording">
        {NATIVE_STATES.map(([state, status]) => (
          <div key={status} className="kit-settings">
            <SystemPermissionsGroup
              microphone={{ id: 'microphone', status, canRequest: status === 'notDetermined' }}
              capabilities={undefined}
              controls={{ ...NATIVE, ...state }}
            />
            <SoundRecordingGroup controls={{ ...NATIVE, ...state }} />
          </div>
        ))}
      </Row>
      {(['general', 'account', 'dictionary', 'diagnostics', 'rows'] as const).map((variant) => (
        <Row key={variant} label={`Loading: ${variant}`}>
          <div className="kit-settings">
            <SectionSkeleton variant={variant} rows={3} />
          </div>
        </Row>
      ))}
    </>
  );
}
