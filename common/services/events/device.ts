/*
 * Declares the events of two modules, presence and system, and wraps each set with `moduleEvent`,
 * which adds the shared header and the fallback case.
 */
import { member, message, type Of, plain, string } from '../../messages.ts';
import { moduleEvent } from './module-event.ts';

/** What devices and the system tell the agent. No module of the desktop asks for these. */

export const PresenceArtifactAvailable = message('PresenceArtifactAvailable', {
  threadId: plain(1, string),
  platform: plain(2, string),
  summary: plain(3, string),
  cardRef: plain(4, string),
});

export const PresenceEvent = moduleEvent('PresenceEvent', { artifactAvailable: member(2, PresenceArtifactAvailable) });
export type PresenceEvent = Of<typeof PresenceEvent>;

export const SystemPermissionRequired = message('SystemPermissionRequired', {
  capability: plain(1, string),
  reason: plain(2, string),
  resumeText: plain(3, string),
  resumeHiddenText: plain(4, string),
});

export const SystemLanguageChanged = message('SystemLanguageChanged', { language: plain(1, string), scope: plain(2, string) });

/**
 * Case numbers count within one message, so 2 can stand for a permission here and for an artifact
 * in PresenceEvent. What tells them apart is the stream, or the case of AgentEvent, that they
 * arrive in.
 */
export const SystemEvent = moduleEvent('SystemEvent', {
  permissionRequired: member(2, SystemPermissionRequired),
  languageChanged: member(3, SystemLanguageChanged),
});
export type SystemEvent = Of<typeof SystemEvent>;
