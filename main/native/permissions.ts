import * as backend from '../../platform/native/backend.ts';

/** What the native module knows of the user's consent. Only asking for notifications shows anything. */

export const readMicrophonePermission = (): string => backend.readPermission('microphone');
export const isAccessibilityClientTrusted = (): boolean => backend.readPermission('accessibility') === 'granted';
export const hasFullDiskAccess = (): boolean => backend.readPermission('fullDiskAccess') === 'granted';
export const probeScreenCapturePermission = (mode: 'implicit' | 'use'): Promise<string> => backend.probeScreenCapturePermission(mode);
export const notificationPermission = (mode: 'read' | 'request' | 'settings'): Promise<string> => backend.notificationPermission(mode);
