/** Every message and enumeration of all native services, by type name. */
export * from './auth.ts';
export * from './chat/chat.ts';
export * from './core.ts';
export * from './devices.ts';
export * from './dictation.ts';
export * from './dictionary.ts';
export * from './events/events.ts';
export * from './file-sync.ts';
export * from './listening.ts';
export * from './outcome.ts';
export * from './resource.ts';
export * from './routine.ts';
export * from './telemetry.ts';
export * from './timeline.ts';
export * from './user.ts';
