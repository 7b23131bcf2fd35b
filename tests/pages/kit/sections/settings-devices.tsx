import { useState } from 'react';
import type { DistributedDevice } from '../../../../common/devices-state.ts';
import { DistributedDevicesSection } from '../../../../renderer/settings/devices/distributed-devices-section.tsx';
import { Row } from '../row.tsx';

const LAPTOP: DistributedDevice = {
  uid: 'laptop',
  type: 'pc',
  name: 'Mara’s laptop',
  os: 'Linux 6.12',
  platform: 'linux',
  agentVersion: '2.0.1',
  runningJobs: 1,
  indexedFiles: 1204,
  capabilities: ['files', 'browser'],
  roots: ['/home/mara/Documents'],
  lastSeenAt: 1_798_700_000,
  state: 'busy',
  online: true,
  enabled: true,
};
const WORKER: DistributedDevice = {
  ...LAPTOP,
  uid: 'worker',
  type: 'cloud',
  name: 'Cloud worker',
  capabilities: [],
  roots: [],
  lastSeenAt: 0,
  state: '',
  enabled: false,
};
const STATE = { localUid: 'laptop', localSupported: true, loading: false, saving: false, error: null };

/** Where tasks may run, as the settings would show it. */
export function SettingsDevices() {
  const [enabled, setEnabled] = useState(true);
  return (
    <>
      <Row label="Two devices">
        <div style={{ width: 480 }}>
          <DistributedDevicesSection
            data={{ ...STATE, devices: [{ ...LAPTOP, enabled }, WORKER] }}
            controls={{ onRefresh: () => {}, onSetEnabled: setEnabled }}
          />
        </div>
      </Row>
      <Row label="None, after a failure">
        <div style={{ width: 480 }}>
          <DistributedDevicesSection data={{ ...STATE, error: 'offline', devices: [] }} controls={{}} />
        </div>
      </Row>
    </>
  );
}
