import type { ArchiveKind } from '../correspondence/message.ts';
import { listed } from '../language/wording.ts';
import { type App, archivedOf, calendarOf } from './apps.ts';

/** The files that users can choose for an app, as the apps themselves can't be reached. */

export interface AppFile {
  /** Of the field on the page where it is chosen. */
  readonly field: 'calendar' | 'archive';
  /** "a calendar file" */
  readonly name: string;
  readonly label: string;
  readonly accept: string;
  /** What Zelu knows from it. */
  readonly holds: string;
  readonly refusal: string;
  readonly tooLarge: string;
}

const CALENDAR: AppFile = {
  field: 'calendar',
  name: 'a calendar file',
  label: 'Calendar file (.ics)',
  accept: '.ics,.ical,text/calendar',
  holds: 'meetings',
  refusal: 'This is no calendar file. Choose one that ends in “.ics”, and unpack an archive first.',
  tooLarge: 'This file is larger than 20 MB. Choose a smaller one.',
};

const ARCHIVES: Readonly<Record<ArchiveKind, AppFile>> = {
  mailbox: {
    field: 'archive',
    name: 'a mailbox file',
    label: 'Mailbox file (.mbox)',
    accept: '.mbox',
    holds: 'mails',
    refusal: 'This is no mailbox file. Choose one that ends in “.mbox”, and unpack an archive first.',
    tooLarge: 'This mailbox can’t be read as a whole. Choose a smaller one.',
  },
  workspace: {
    field: 'archive',
    name: 'an export of your workspace',
    label: 'Export of your workspace (.zip)',
    accept: '.zip,application/zip',
    holds: 'messages',
    refusal: 'This is no export of a workspace. Choose the archive as it was handed out.',
    tooLarge: 'This export unpacks to more than 1 GB. Choose one of a shorter time.',
  },
};

/** Nothing for an app that brings nothing. */
export function filesOf(app: App): AppFile[] {
  const { archive } = archivedOf(app) ?? {};
  return [...(archive ? [ARCHIVES[archive]] : []), ...(calendarOf(app) ? [CALENDAR] : [])];
}

export const namesOf = (files: readonly AppFile[]): string => listed(files.map(({ name }) => name));
export const contentsOf = (files: readonly AppFile[]): string => listed(files.map(({ holds }) => holds));
