import type { ArchiveKind } from '../correspondence/message.ts';
import { spokenLanguage } from '../i18n/spoken-language.ts';
import { say } from '../i18n/texts.ts';
import { type App, archivedOf, calendarOf } from './apps.ts';

/** The files that users can choose for an app, as the apps themselves can't be reached. */

export interface AppFile {
  /** Of the field on the page where it is chosen. */
  readonly field: 'calendar' | 'archive';
  /** By what Zelu knows from it. */
  readonly kind: 'mailbox' | 'meetings' | 'workspace';
  readonly label: string;
  readonly accept: string;
  readonly refusal: string;
  readonly tooLarge: string;
}

const CALENDAR: AppFile = {
  field: 'calendar',
  kind: 'meetings',
  label: 'Calendar file (.ics)',
  accept: '.ics,.ical,text/calendar',
  refusal: 'This is no calendar file. Choose one that ends in “.ics”, and unpack an archive first.',
  tooLarge: 'This file is larger than 20 MB. Choose a smaller one.',
};

const ARCHIVES: Readonly<Record<ArchiveKind, AppFile>> = {
  mailbox: {
    field: 'archive',
    kind: 'mailbox',
    label: 'Mailbox file (.mbox)',
    accept: '.mbox',
    refusal: 'This is no mailbox file. Choose one that ends in “.mbox”, and unpack an archive first.',
    tooLarge: 'This mailbox can’t be read as a whole. Choose a smaller one.',
  },
  workspace: {
    field: 'archive',
    kind: 'workspace',
    label: 'Export of your workspace (.zip)',
    accept: '.zip,application/zip',
    refusal: 'This is no export of a workspace. Choose the archive as it was handed out.',
    tooLarge: 'This export unpacks to more than 1 GB. Choose one of a shorter time.',
  },
};

/** Nothing for an app that brings nothing. */
export function filesOf(app: App): AppFile[] {
  const { archive } = archivedOf(app) ?? {};
  return [...(archive ? [ARCHIVES[archive]] : []), ...(calendarOf(app) ? [CALENDAR] : [])];
}

const listInWords = (parts: readonly string[]): string => new Intl.ListFormat(spokenLanguage()).format(parts);

/** "a calendar file" */
export const namesOf = (files: readonly AppFile[]): string => listInWords(files.map(({ kind }) => say(`app.file.${kind}`)));
/** What Zelu knows from them: "meetings" */
export const contentsOf = (files: readonly AppFile[]): string => listInWords(files.map(({ kind }) => say(`app.content.${kind}`)));
