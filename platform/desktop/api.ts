import type { Disposer } from '../../common/concurrency/disposers.ts';
import type { ThemePreference } from '../../common/theme.ts';

/**
 * The desktop as the main process uses it. Getters answer at once from what the window system last told;
 * setters ask for a change, and the matching event says when it has happened.
 * Sizes and places are in device-independent pixels.
 */

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Rectangle extends Point, Size {}

/** A part of a window, in the pixels of its page. */
export interface WindowPart extends Rectangle {
  /** 0 without it. */
  readonly cornerRadius?: number;
  /** A drag leaves the whole of this part on the screen. */
  readonly needsRoom?: boolean;
}

export interface Display {
  /** Stays the same over restarts. */
  readonly id: number;
  readonly bounds: Rectangle;
  /** Without panels and docks. */
  readonly workArea: Rectangle;
}

export interface WindowOptions {
  /** The page's address below the application's origin. */
  readonly path: string;
  /** The source of the bridge script, which runs before the page's first script and finds `pagePort` and `processArguments`. */
  readonly bridgeScript: string;
  readonly scriptArguments: readonly string[];
  /** Stands on the window whatever its page calls itself. */
  readonly title?: string;
  readonly bounds?: Rectangle;
  readonly minimumSize?: Size;
  /** The file of the window's icon; its parent's without it. */
  readonly icon?: string;
  /** What shows where the page has not drawn yet, as "#rrggbb". */
  readonly backgroundColor?: string;
  /** False keeps the window hidden until `show`. */
  readonly show?: boolean;
  /** The window that this one belongs to, and stays in front of. */
  readonly parent?: DesktopWindow | undefined;
  /**
   * The window has no frame, stays above all others on every desktop, and stands in no list of windows. It appears without taking
   * the focus, and only `setShape` says which parts of it are there. It begins hidden. Asks for a desktop that `canFloat`.
   */
  readonly isFloating?: boolean;
}

export interface ConsoleMessage {
  readonly level: 'debug' | 'info' | 'warn' | 'error';
  readonly message: string;
  /** Where it was written. */
  readonly line: number;
  readonly sourceId: string;
  /** The document within the page that it comes from; nothing for the page itself. */
  readonly frameUrl?: string;
}

export interface LoadFailure {
  /** The browser engine's number of a network failure; -3 for a load that was given up. */
  readonly errorCode: number;
  readonly errorDescription: string;
  readonly validatedUrl: string;
}

export interface PageEnd {
  /** Such as "crashed" or "killed". */
  readonly reason: string;
  readonly exitCode: number;
  /** All of Chromium has ended, and with it the window. One that is reloaded at once comes back, any other closes. */
  readonly hasTakenWindow?: boolean;
}

export interface WindowEvents {
  'ready-to-show': [];
  /** The page has finished loading; comes again after each reload. */
  'did-finish-load': [];
  /** A page has painted its first content. */
  'first-paint': [];
  /** The page, or a document within it, has written to the console, or the browser engine has found a fault with it. */
  'console-message': [message: ConsoleMessage];
  /** The page could not be loaded. */
  'did-fail-load': [failure: LoadFailure];
  /**
   * The page's process has ended, though nobody closed the window. That stays, with nothing of the application in it,
   * until it is reloaded or closed.
   */
  'render-process-gone': [end: PageEnd];
  /** The page hangs. Comes again only after it has answered. */
  unresponsive: [];
  focus: [];
  blur: [];
  show: [];
  hide: [];
  move: [];
  resize: [];
  maximize: [];
  unmaximize: [];
  minimize: [];
  restore: [];
  'enter-full-screen': [];
  'leave-full-screen': [];
  /** Somebody wants to close the window. `preventDefault` keeps it open. */
  close: [event: { preventDefault(): void }];
  closed: [];
}

/** One loaded document: a reload, a navigation, a crash and closing the window end it. */
export interface PageDocument {
  readonly id: number;
  readonly window: DesktopWindow;
  readonly ended: boolean;
  /** Calls the listener once when the document ends, at once when it has. */
  onEnd(listener: () => void): Disposer;
  /** Puts a text on the system's clipboard. */
  copyText(text: string): Promise<void>;
}

export interface DesktopWindow {
  readonly id: number;
  /** The document that the window shows at the moment. */
  readonly document: PageDocument | undefined;
  readonly isDestroyed: boolean;
  readonly isVisible: boolean;
  readonly isFocused: boolean;
  readonly isMinimized: boolean;
  readonly isMaximized: boolean;
  readonly isFullScreen: boolean;
  readonly bounds: Rectangle;
  /** The bounds outside the maximised, minimised and full-screen states. */
  readonly normalBounds: Rectangle;
  readonly minimumSize: Size;
  readonly maximumSize: Size;
  readonly isResizable: boolean;
  readonly isMaximizable: boolean;
  readonly isFullScreenable: boolean;

  on<E extends keyof WindowEvents>(event: E, listener: (...values: WindowEvents[E]) => void): Disposer;
  once<E extends keyof WindowEvents>(event: E, listener: (...values: WindowEvents[E]) => void): Disposer;

  setBounds(bounds: Rectangle): void;
  /** A size of 0 by 0 means no limit. */
  setMinimumSize(size: Size): void;
  setMaximumSize(size: Size): void;
  setResizable(resizable: boolean): void;
  setMaximizable(maximizable: boolean): void;
  setFullScreenable(fullScreenable: boolean): void;
  setBackgroundColor(color: string): void;
  show(): void;
  /** Shows the window without taking the focus. */
  showInactive(): void;
  hide(): void;
  focus(): void;
  /** Cuts a floating window: what lies outside these parts can't be seen and takes no click. */
  setShape(parts: readonly WindowPart[]): void;
  /** A floating window goes along with the pointer from now on, until the mouse button is released. */
  startDrag(): void;
  minimize(): void;
  restore(): void;
  maximize(): void;
  unmaximize(): void;
  setFullScreen(fullScreen: boolean): void;
  reload(): void;
  /** Ends the page's process, as a crash does: a page that hangs can't be reloaded before. */
  endPage(): void;
  /** Opens the page's developer tools in a window of their own. */
  openDevTools(): void;
  /** Pastes where the focus is in the page. */
  paste(): void;
  /** Asks the window to close; the "close" event can hold it back. */
  close(): void;
  /** Closes the window without asking. */
  destroy(): void;
  /** Sends a push to the document that the window shows. */
  push(channel: string, value?: unknown): void;
}

/** What the shell itself does with the window that has the focus. One that it can't do stands in the menu disabled. */
export type MenuRole =
  | EditingCommand
  | 'close'
  | 'quit'
  | 'minimize'
  | 'zoom'
  | 'front'
  | 'reload'
  | 'forceReload'
  | 'devTools'
  | 'toggleFullScreen'
  | 'about'
  | 'services'
  | 'hide'
  | 'hideOthers'
  | 'showAll'
  | 'speech';

export type EditingCommand = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'pasteAndMatchStyle' | 'delete' | 'selectAll';

export interface MenuItem {
  readonly label: string;
  readonly role?: MenuRole;
  /** Shown beside the label, such as "CommandOrControl+N". Those of a role are known. */
  readonly keys?: string;
  readonly isEnabled?: boolean;
  readonly click?: (window: DesktopWindow) => void;
}

export interface Menu {
  readonly label: string;
  /** `null` stands for a separator. */
  readonly items: readonly (MenuItem | null)[];
}

export interface TrayItem {
  readonly label: string;
  readonly click: () => void;
}

export interface Tray {
  setToolTip(text: string): void;
  /** `null` stands for a separator. */
  setMenu(items: readonly (TrayItem | null)[]): void;
  dispose(): void;
}

export interface SystemNotification {
  readonly title: string;
  readonly body: string;
  /** The file of a picture. */
  readonly icon?: string;
  readonly onClick?: () => void;
}

/** Something that the user must know or decide now, whatever the pages show. */
export interface MessageOptions {
  readonly type: 'info' | 'warning' | 'error';
  readonly title: string;
  /** What is said below the title. Its lines stay as they are. */
  readonly detail: string;
  /** The last one is also the answer of somebody who closes the message. */
  readonly buttons: readonly [string] | readonly [string, string];
  /** Which of them the Enter key presses; the first without it. */
  readonly defaultButton?: 0 | 1;
}

/** A picture that copied rich text holds. */
export interface EmbeddedPicture {
  readonly name: string;
  readonly data: Uint8Array<ArrayBuffer>;
}

export interface SaveDialogOptions {
  /** The proposed file. */
  readonly path: string;
  /**
   * Only files with one of these endings are shown beside it; in small letters, without the dot. A name with none of them gets
   * the first.
   */
  readonly extensions?: readonly string[];
  /** The window that asks. */
  readonly parent?: DesktopWindow | undefined;
}

/** The words on the page where the user chooses a part of the screen. */
export type RegionCaptureLabels = Readonly<Record<'title' | 'ok' | 'cancel' | 'undo' | 'mosaic' | 'brush' | 'rectangle', string>>;

export interface OpenDialogOptions {
  /** What the files are for. */
  readonly title: string;
  /** Only files with one of these endings are offered; in small letters, without the dot. */
  readonly extensions: readonly string[];
  /** The window that wants the files. The question ends with it. */
  readonly asker: DesktopWindow;
}

/** What a frame within a page asks for at `PREVIEW_HOST`. */
export interface PreviewRequest {
  readonly method: string;
  /** The whole address. */
  readonly url: string;
  /** Fires when nobody waits for the answer any more. */
  readonly signal: AbortSignal;
}

export interface PreviewDocument {
  readonly headers: Readonly<Record<string, string>>;
  readonly content: string | Uint8Array;
}

/** Where it answers nothing, or fails, the frame finds a broken line. */
export type ServePreview = (request: PreviewRequest) => Promise<PreviewDocument | undefined>;

export type ThermalState = 'unknown' | 'nominal' | 'fair' | 'serious' | 'critical';

/** What the system tells of the computer; what it can't tell is missing. */
export interface ComputerCondition {
  readonly isOnBattery?: boolean;
  readonly isLocked?: boolean;
  readonly thermalState?: ThermalState;
}

/** What one of the application's processes uses. */
export interface ProcessMetric {
  readonly pid: number;
  /** On a clock of the system's own. */
  readonly creationTime: number;
  /** Since the process began. */
  readonly cumulativeCpuSeconds?: number;
  readonly idleWakeupsPerSecond: number;
  readonly workingSetKib: number;
  readonly peakWorkingSetKib: number;
}

/** A process of the application that has crashed, and that is no window's page. */
export interface ChildProcessFailure {
  readonly type: string;
  readonly name?: string;
  /** Such as "crashed". */
  readonly reason: string;
  readonly exitCode: number;
}

export interface Desktop {
  /** Displays, pointer and tray are known from here on. Windows can be opened before. */
  readonly whenReady: Promise<void>;
  readonly windows: readonly DesktopWindow[];
  openWindow(options: WindowOptions): DesktopWindow;
  /** Whether there can be floating windows here. Known once the desktop is ready. */
  readonly canFloat: boolean;
  onAllWindowsClosed(listener: () => void): Disposer;
  /** The user has pressed the keys that quit an application. */
  onQuitRequested(listener: () => void): Disposer;
  /**
   * Calls the listener whenever the user presses the keys, such as "CommandOrControl+Shift+M", in any of the application's
   * windows. Answers nothing when they are taken.
   */
  registerShortcut(accelerator: string, listener: () => void): Disposer | undefined;
  /** Replaces the menus that every window of the application shows. */
  setApplicationMenu(menus: readonly Menu[]): void;
  /** Somebody has started the application again; the launcher hands the arguments over and ends. */
  onSecondStart(listener: (words: readonly string[]) => void): Disposer;
  /** Registers the one handler of a channel, for requests and notices alike. */
  handle(channel: string, handler: (payload: never, sender: PageDocument) => unknown): Disposer;
  /** Pushes a value to every window, encoding it once. */
  broadcast(channel: string, value?: unknown): void;
  /** Headers that every answer of the page server carries, such as the content security policy. */
  setPageHeaders(headers: Readonly<Record<string, string>>): void;
  /** Says what the frames within pages find at `PREVIEW_HOST`. */
  servePreviews(serve: ServePreview): void;

  readonly displays: readonly Display[];
  readonly primaryDisplay: Display;
  /** Told when a display has come, gone or changed. Only a desktop that is ready tells. */
  onDisplaysChanged(listener: () => void): Disposer;
  /** Where it was when the user last went to another window. */
  readonly pointer: Point;

  themeSource: ThemePreference;
  /** Whether the theme source, or the system where it says "system", wants dark colours. */
  readonly shouldUseDarkColors: boolean;
  onThemeUpdated(listener: () => void): Disposer;

  /** False where this desktop shows no tray icons; a closed window then stays in the task list, minimised. */
  readonly hasTray: boolean;
  createTray(icon: string, onClick?: () => void): Tray;
  onSuspend(listener: () => void): Disposer;
  onResume(listener: () => void): Disposer;
  readonly condition: ComputerCondition;
  onConditionChanged(listener: () => void): Disposer;
  /** All processes of the application as they are now, this one among them. */
  readProcessMetrics(): readonly ProcessMetric[];
  onChildProcessFailure(listener: (failure: ChildProcessFailure) => void): Disposer;
  /** Keeps the display awake until the disposer is called. */
  preventDisplaySleep(): Disposer;
  /** Shows a notification of the system, and answers how to take it back; fails where the desktop has none. */
  notify(notification: SystemNotification): Promise<Disposer>;
  /** Has the system ask the user whether the application may use the microphone; without asking where that is settled. */
  askForMicrophone(): Promise<boolean>;
  /** The paths of files that were copied in any program; nothing when something else was copied. One that isn't on a disk has an address instead. */
  readCopiedFiles(): Promise<readonly string[] | undefined>;
  /** The first pictures that copied rich text holds, in its order. */
  readCopiedPictures(limit: number): Promise<readonly EmbeddedPicture[]>;
  /** Hands an outside address to the system's own program for it. */
  openExternal(url: string): Promise<void>;
  /** Shows a message in front of the window that has the focus, if one has, and answers which of its buttons was pressed. */
  showMessage(message: MessageOptions): Promise<number>;
  /** Asks the user where to save a file, and whether to replace what is there. Answers nothing when the user gives up. */
  showSaveDialog(options: SaveDialogOptions): Promise<string | undefined>;
  /** Lets the user choose any number of files, in a window of its own. Answers none when the user gives up. */
  showOpenDialog(options: OpenDialogOptions): Promise<readonly string[]>;
  /** Prints an HTML document, unseen and without running its scripts. Pages are A4 where the document doesn't say otherwise. */
  printToPdf(html: string): AsyncIterable<Uint8Array>;
  /**
   * Lets the user choose a part of the display under the pointer, and draw on it. Answers it as a PNG file, or nothing when the user
   * gives up. Fails where the screen can't be seen.
   */
  captureRegion(labels: RegionCaptureLabels): Promise<Uint8Array<ArrayBuffer> | undefined>;
  /** The versions of what the application runs on, the browser engine's as "chromium". */
  versions(): Promise<Readonly<Record<string, string>>>;

  /** Has all that pages have stored go once the last window has closed. The answered disposer takes that back. */
  forgetPages(): Disposer;

  /** Where the browser engine leaves a dump of each process that has crashed, in sub-directories. */
  readonly crashDumpDirectory: string;

  /** Closes all windows without asking, and everything that belongs to them. */
  close(): Promise<void>;
}
