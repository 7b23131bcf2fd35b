import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { isEqual } from '../../../common/equal.ts';
import { classNames } from '../../ui/class-names.ts';
import { Button } from '../../ui/controls/button.tsx';
import { LevelBar } from '../../ui/controls/level-bar.tsx';
import { DropdownMenu } from '../../ui/menus/dropdown-menu.tsx';
import { usePresence } from '../../ui/transitions/presence.ts';
import { ControlRow, StatusValue } from '../rows.tsx';
import styles from './audio-device-rows.module.css';
import { activeInputDevice, inputLevel, useReading } from './sound-readings.ts';
import type { SoundControls } from './use-settings-native-controls.ts';

const SYSTEM_DEFAULT_KEY = '__system_default__';

/** The microphone: which one is recorded, which one is heard now, and whether it hears anything. */
export function AudioDeviceRows({ controls }: { controls: SoundControls }) {
  return (
    <>
      <InputDeviceRow controls={controls} />
      <LevelTestRow controls={controls} />
      {/* The last one: it comes and goes with a test, whose button must stay under the pointer. */}
      <ActiveDeviceRow readings={controls.readings} />
    </>
  );
}

function InputDeviceRow({ controls }: { controls: SoundControls }) {
  const { t } = useTranslation();
  const { inputDevices, selectedInputDevice, canSelectInputDevice, inputDeviceLocked, onSelectInputDevice } = controls;
  const isMissing = selectedInputDevice !== null && !inputDevices.some(({ uid }) => uid === selectedInputDevice);
  const lockedHelp = inputDeviceLocked ? t('settings.audioDevice.locked') : undefined;
  const choose = (key: string) => {
    const uid = key === SYSTEM_DEFAULT_KEY ? null : key;
    if (uid !== selectedInputDevice) onSelectInputDevice(uid);
  };
  return (
    <ControlRow
      label={t('settings.audioDevice.inputLabel')}
      help={canSelectInputDevice ? lockedHelp : t('settings.audioDevice.activeNone')}
    >
      <DropdownMenu
        label={t('settings.audioDevice.inputLabel')}
        size="md"
        className={classNames(styles.choice, inputDeviceLocked ? styles.locked : undefined)}
        disabled={!canSelectInputDevice || inputDeviceLocked}
        value={selectedInputDevice ?? SYSTEM_DEFAULT_KEY}
        options={[
          { key: SYSTEM_DEFAULT_KEY, label: t('settings.audioDevice.default') },
          ...inputDevices.map(({ uid, name, isDefault }) => ({
            key: uid,
            label: isDefault ? t('settings.audioDevice.deviceDefault', { name }) : name,
          })),
          // The chosen microphone isn't plugged in. It stays the choice, and is used again as soon as it is back.
          ...(isMissing ? [{ key: selectedInputDevice, label: t('settings.audioDevice.unavailable'), disabled: true }] : []),
        ]}
        onValueChange={choose}
      />
    </ControlRow>
  );
}

/** Opens and closes smoothly, so that the rows below don't jump. */
function ActiveDeviceRow({ readings }: Pick<SoundControls, 'readings'>) {
  const { t } = useTranslation();
  const device = useReading(readings, activeInputDevice);
  const presence = usePresence(device !== null, 'expand');
  const [shown, setShown] = useState(device);
  if (device && !isEqual(device, shown)) setShown(device);
  if (!presence.mounted || !shown) return null;
  const { uid, name, source } = shown;
  const isFallback = uid !== '' && source === 'fallback';
  return (
    <div className={styles.active} data-state={presence.state} onTransitionEnd={presence.onTransitionEnd}>
      <div>
        <ControlRow label={t('settings.audioDevice.activeLabel')} help={isFallback ? t('settings.audioDevice.activeFallback') : undefined}>
          {uid === '' ? (
            <StatusValue tone="danger" text={t('settings.audioDevice.activeNone')} />
          ) : (
            <StatusValue tone={isFallback ? 'warning' : 'muted'} text={name || uid} />
          )}
        </ControlRow>
      </div>
    </div>
  );
}

function LevelTestRow({ controls }: { controls: SoundControls }) {
  const { t } = useTranslation();
  const { readings, levelProbe, canRunLevelProbe, onRunLevelProbe } = controls;
  const isRunning = levelProbe === 'microphone';
  return (
    <ControlRow label={t('settings.audioDevice.testMic')} help={t('settings.audioDevice.testMic.help')}>
      {isRunning && <InputLevelBar readings={readings} />}
      <Button
        size="field"
        className={styles.test}
        data-running={isRunning}
        disabled={levelProbe !== null || !canRunLevelProbe}
        onClick={onRunLevelProbe}
      >
        {t(isRunning ? 'settings.audioDevice.testing' : 'settings.audioDevice.test')}
      </Button>
    </ControlRow>
  );
}

function InputLevelBar({ readings }: Pick<SoundControls, 'readings'>) {
  const level = useReading(readings, inputLevel);
  return <LevelBar rms={level?.rms ?? 0} peak={level?.peak ?? 0} active={level !== null} />;
}
