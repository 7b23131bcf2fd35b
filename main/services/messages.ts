/** Every message and enumeration of all native services, by type name. */
export * from './auth/messages.ts';
export * from './chat/messages.ts';
export * from './core/messages.ts';
export * from './devices/messages.ts';
export * from './events/messages.ts';
export * from './file-sync/messages.ts';
export * from './listening/messages.ts';
export * from './outcome.ts';
export * from './routine/messages.ts';
export * from './telemetry/messages.ts';
export * from './user/messages.ts';
