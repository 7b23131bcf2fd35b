/** Every message and enumeration of all native services, by type name. */
export * from './core/messages.ts';
export * from './routine/messages.ts';
