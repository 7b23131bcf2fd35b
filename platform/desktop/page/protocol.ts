import { APPLICATION_HOST } from '../../../common/addresses.ts';

/**
 * What a page and the main process say to each other. The page speaks through a binding that only the shell's own
 * script world sees, the main process by calling a function of that world; both send JSON texts of these messages.
 * `payload` is a packed value; its large byte arrays travel over the byte road.
 */

export const APPLICATION_ORIGIN = `http://${APPLICATION_HOST}`;
export const BYTE_ROAD_PATH = '/~bytes/';
/** An empty page, on which a window waits until its scripts are in place. */
export const BLANK_PATH = '/~blank';

export const SHELL_WORLD = 'zelu-shell';
export const BINDING = 'zeluSend';
export const RECEIVER = 'zeluReceive';
/** Copies a text; answers whether it could. */
export const COPIER = 'zeluCopy';
/** The function that the shell calls with keys which were pressed in a frame. */
export const KEY_TAKER = 'zeluTakeKeys';

export type ChannelMessage =
  /** `sizes` are those of the large byte arrays; the main process answers with addresses for them. */
  { type: 'request'; id: number; channel: string; payload: string; sizes: number[] } | { type: 'notice'; channel: string; payload: string };

export type MenuMessage =
  /** The user wants to see the menu bar, or to see it no longer. */
  | { type: 'menu' }
  /** The user has chosen an item. Both are named by their labels. */
  | { type: 'menu-item'; menu: string; item: string };

export type PageMessage =
  | ChannelMessage
  | MenuMessage
  /** The page and all that belongs to it is there. */
  | { type: 'loaded' }
  /** The user has pressed the keys that quit an application. */
  | { type: 'quit' }
  | { type: 'toggle-full-screen' }
  /** Keys that the application may have a use for. */
  | { type: 'shortcut'; accelerator: string };

export type ShellMessage =
  | { type: 'collect'; id: number; tokens: string[] }
  | { type: 'answer'; id: number; payload: string; tokens: string[] }
  | { type: 'refusal'; id: number; message: string }
  | { type: 'push'; channel: string; payload: string; tokens: string[] };

/** The page's own world and the shell's pass these messages on by DOM events, as texts. */
export const PAGE_MESSAGE_EVENT = 'zelu:page-message';
export const SHELL_MESSAGE_EVENT = 'zelu:shell-message';

/** What the page of a file dialog is told at its start; its texts as JSON. */
export type FileDialogWords = readonly [path: string, form: 'save' | 'open', texts: string];

/** What the page of a file dialog says. These names stand in it, too. */
export type FileDialogTexts = Readonly<Record<'caption' | 'cancel' | 'accept' | 'openMany' | 'taken' | 'replace' | 'missing', string>>;

/** What the page of a message is told at its start; the message as JSON. */
export type MessageWords = readonly [message: string];

/** A folder as the file dialogs show it. */
export interface FolderLook {
  /** The reason why nothing is known of it. */
  readonly failure?: string;
  readonly entries: readonly FolderEntry[];
}

export interface FolderEntry {
  readonly name: string;
  readonly isFolder: boolean;
  /** What the path field says after the entry was picked. */
  readonly path: string;
}

/** What becomes of a path that the user wants to save at. A folder is no place for a file, and one of that name may be there. */
export type SaveAnswer = 'accepted' | 'folder' | { readonly taken: string };

/** What becomes of the files that the user wants to open. */
export type OpenAnswer = 'accepted' | 'folder' | 'missing';

/** What the page of the privacy settings is told at its start. */
export type PrivacySettingsWords = readonly [current: string, title: string, description: string];

/** A permission as the privacy settings show it. */
export interface PermissionSwitch {
  readonly permission: string;
  readonly label: string;
  readonly isOn: boolean;
}

/** What the page for a part of the screen is told at its start; the labels as JSON. */
export type RegionCaptureWords = readonly [channel: string, labels: string];

/** Four bytes for each pixel, as the X server has them. */
export interface ScreenPicture {
  readonly width: number;
  readonly height: number;
  readonly pixels: Uint8Array;
}

/** Lays the permission cards over a page, in the shell's own world. */
export const CARDS = 'zeluCards';
/** The channel on which they tell what the user does to them. */
export const CARDS_CHANNEL = 'permission-cards';

export interface CardPress {
  readonly kind: 'action' | 'undocked' | 'docked';
  readonly panel: string;
}

/** A card over its place in the page. */
export interface DrawnCard {
  readonly panel: string;
  readonly title: string;
  readonly detail: string;
  readonly actionLabel: string;
  readonly grantedLabel: string;
  readonly granted: boolean;
  /** The address of its picture. */
  readonly icon: string;
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface DrawnCards {
  readonly cards: readonly DrawnCard[];
  readonly isVisible: boolean;
  readonly isInteractive: boolean;
  readonly fadeMs: number;
}

/** Shows the menu bar, or hides the one that shows. */
export const MENU_BAR = 'zeluMenuBar';
/** Hears what the user does in the page before the page does. There only while the menu bar shows. */
export const MENU_LISTENER = 'zeluMenuListener';

export interface DrawnMenu {
  readonly label: string;
  readonly items: readonly ({ readonly label: string; readonly keys: string; readonly isEnabled: boolean } | null)[];
}
