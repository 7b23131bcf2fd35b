/** What a connected app has brought: a mail, or a message of a chat. */
export interface AppMessage {
  /** In seconds. */
  readonly sentAt: number;
  /** An e-mail address where there is one, else what the app knows the sender by. */
  readonly sender: string;
  readonly senderName: string;
  /** The subject of a mail, or the channel of a message. */
  readonly place: string;
  /** Without markup, and without what it quotes. */
  readonly text: string;
  /** Whom it answers. */
  readonly answers: readonly Pick<Correspondent, 'name' | 'address'>[];
  /** Whose mailbox it came into. */
  readonly receiver?: string;
}

/** Somebody who has written to the user, and whom the user has answered. */
export interface Correspondent {
  /** What they call themselves. It may be empty. */
  readonly name: string;
  /** Empty where the app doesn't tell it. */
  readonly address: string;
  /** How often the user has answered them. */
  readonly times: number;
  /** When the user last did, in seconds. */
  readonly lastAt: number;
}

/** What an app hands out: a mailbox in one file, or the messages of a workspace in an archive. */
export type ArchiveKind = 'mailbox' | 'workspace';

/** A file that can't be read as what it was chosen for. */
export class NoArchive extends Error {
  readonly isTooLarge: boolean;

  constructor(isTooLarge = false) {
    super(isTooLarge ? 'The archive is too large' : 'This is no such archive');
    this.name = 'NoArchive';
    this.isTooLarge = isTooLarge;
  }
}

/** More than this of one message is left out. */
const LONGEST_TEXT = 20_000;

const LONGEST_NAME = 300;

/** Names, addresses and subjects are written by whoever sends a message, and can be of any length. */
export const keptName = (text: string): string => text.slice(0, LONGEST_NAME).replace(/\s+/g, ' ').trim();

export const keptText = (text: string): string =>
  text
    .slice(0, LONGEST_TEXT)
    .replace(/[ \t\u00a0]+/g, ' ')
    .replace(/\s*\n\s*\n\s*/g, '\n\n')
    .trim();
