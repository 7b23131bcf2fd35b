import { bool, int64, message, type Of, optional, plain, repeated, string, uint32, uint64 } from '../messages.ts';
import { call, type ProxyOf, service } from '../service.ts';
import { Outcome } from './outcome.ts';

export const AgentDevice = message('AgentDevice', {
  uid: plain(1, string),
  name: plain(2, string),
  type: plain(3, string),
  platform: plain(4, string),
  os: plain(5, string),
  agentVersion: plain(6, string),
  online: plain(7, bool),
  state: plain(8, string),
  enabled: plain(9, bool),
  lastSeenAt: plain(10, int64),
  runningJobs: plain(11, uint32),
  capabilities: repeated(12, string),
  roots: repeated(13, string),
  indexedFiles: plain(14, uint64),
});
export type AgentDevice = Of<typeof AgentDevice>;

export const ListDevicesRequest = message('ListDevicesRequest', {});

export const ListDevicesResponse = message('ListDevicesResponse', {
  devices: repeated(1, AgentDevice),
  error: plain(2, Outcome),
});
export type ListDevicesResponse = Of<typeof ListDevicesResponse>;

export const UpdateDeviceRequest = message('UpdateDeviceRequest', {
  uid: plain(1, string),
  enabled: optional(2, bool),
});
export type UpdateDeviceRequest = Of<typeof UpdateDeviceRequest>;

export const UpdateDeviceResponse = message('UpdateDeviceResponse', {
  device: optional(1, AgentDevice),
  error: plain(2, Outcome),
});
export type UpdateDeviceResponse = Of<typeof UpdateDeviceResponse>;

export const Devices = service(27, 'Devices', {
  listDevices: call(1, ListDevicesRequest, ListDevicesResponse),
  updateDevice: call(2, UpdateDeviceRequest, UpdateDeviceResponse),
});
export type DevicesProxy = ProxyOf<typeof Devices>;
