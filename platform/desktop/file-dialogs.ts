import { readdir, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, extname, join, resolve, sep } from 'node:path';
import { Disposers } from '../../common/disposers.ts';
import type { Desktop, DesktopWindow, OpenDialogOptions, Rectangle, SaveDialogOptions } from './api.ts';
import {
  BLANK_PATH,
  type FileDialogArguments,
  type FolderEntry,
  type FolderLook,
  type OpenAnswer,
  type SaveAnswer,
} from './page/protocol.ts';

const SIZE = { width: 560, height: 440 };
const MINIMUM_SIZE = { width: 400, height: 300 };

let nextId = 1;
/** Where the user has last opened files. */
let openedFolder = homedir();

/** The messages of a dialog's page, by name. What ends the dialog calls `close`. */
type Handlers = Readonly<Record<string, (payload: never) => unknown>>;

interface DialogOptions {
  readonly title: string;
  readonly path: string;
  readonly form: FileDialogArguments[2];
  readonly parent?: DesktopWindow | undefined;
}

/** Opens a window whose page runs the script, and resolves when it has closed. */
function openDialog(
  desktop: Desktop,
  bridgeScript: string,
  { title, path, form, parent }: DialogOptions,
  handlersOf: (close: () => void) => Handlers,
): Promise<void> {
  const channel = `file-dialog-${nextId++}`;
  const window = desktop.openWindow({
    path: BLANK_PATH,
    bridgeScript,
    scriptArguments: [channel, path, form] satisfies FileDialogArguments,
    title,
    bounds: centered(parent?.bounds ?? desktop.primaryDisplay.workArea),
    minimumSize: MINIMUM_SIZE,
    backgroundColor: desktop.shouldUseDarkColors ? '#161619' : '#f9f7f5',
    parent,
  });
  window.once('ready-to-show', () => window.focus());

  const close = () => window.destroy();
  const disposers = new Disposers();
  for (const [name, handler] of Object.entries({ cancel: close, ...handlersOf(close) })) {
    disposers.add(desktop.handle(`${channel}.${name}`, handler));
  }
  if (parent) disposers.add(parent.once('closed', close));
  return new Promise((resolve) => {
    window.once('closed', () => {
      disposers.dispose();
      resolve();
    });
  });
}

export async function showSaveDialog(
  desktop: Desktop,
  bridgeScript: string,
  { path, parent }: SaveDialogOptions,
): Promise<string | undefined> {
  const base = dirname(path);
  let chosen: string | undefined;
  await openDialog(desktop, bridgeScript, { title: 'Save As', path, form: 'save', parent }, (close) => ({
    look: (text: string) => lookAt(text, base),
    async save({ text, replaces }: { text: string; replaces: boolean }): Promise<SaveAnswer> {
      const wanted = toPath(text, base);
      const found = await stat(wanted).catch(() => undefined);
      if (found?.isDirectory() || isFolderName(text)) return 'folder';
      if (found && !replaces) return 'exists';
      chosen = wanted;
      close();
      return 'accepted';
    },
  }));
  return chosen;
}

export async function showOpenDialog(
  desktop: Desktop,
  bridgeScript: string,
  { title, extensions }: OpenDialogOptions,
): Promise<readonly string[]> {
  const base = openedFolder;
  let chosen: readonly string[] = [];
  await openDialog(desktop, bridgeScript, { title, path: join(base, sep), form: 'open' }, (close) => ({
    look: (text: string) => lookAt(text, base, extensions),
    async open(texts: readonly string[]): Promise<OpenAnswer> {
      const wanted = texts.map((text) => toPath(text, base));
      const found = await Promise.all(wanted.map((path) => stat(path).catch(() => undefined)));
      if (found.some((each) => each?.isDirectory())) return 'folder';
      if (found.includes(undefined)) return 'missing';
      chosen = wanted;
      openedFolder = dirname(wanted[0] ?? base);
      close();
      return 'accepted';
    },
  }));
  return chosen;
}

function centered({ x, y, width, height }: Rectangle): Rectangle {
  return { ...SIZE, x: Math.round(x + (width - SIZE.width) / 2), y: Math.round(y + (height - SIZE.height) / 2) };
}

const isFolderName = (text: string) => text.endsWith('/') || text.endsWith(sep);

/** Reads what stands in the path field as people write paths. */
const toPath = (text: string, base: string) => resolve(base, text.replace(/^~(?=$|[/\\])/, homedir()));

const extensionOf = (name: string) => extname(name).slice(1).toLowerCase();

/** The folder that a path leads to, so far as it has been typed. Hidden files stay out, and so do those of other types. */
export async function lookAt(text: string, base: string, extensions?: readonly string[]): Promise<FolderLook> {
  const path = toPath(text, base);
  const folder = isFolderName(text) ? path : dirname(path);
  const file = isFolderName(text) ? '' : basename(path);
  const toFolder = (name: string): FolderEntry => ({ name, isFolder: true, path: join(folder, name, file || sep) });
  const above = dirname(folder) === folder ? [] : [toFolder('..')];
  try {
    const found = await readdir(folder, { withFileTypes: true });
    const looked = await Promise.all(
      found
        .filter(({ name }) => !name.startsWith('.'))
        .map(async (entry) => {
          const isFolder = entry.isDirectory() || (entry.isSymbolicLink() && (await leadsToFolder(join(folder, entry.name))));
          return isFolder ? toFolder(entry.name) : { name: entry.name, isFolder, path: join(folder, entry.name) };
        }),
    );
    const entries = looked.filter(({ name, isFolder }) => isFolder || !extensions || extensions.includes(extensionOf(name)));
    const { compare } = new Intl.Collator(undefined, { numeric: true });
    entries.sort((one, other) => Number(other.isFolder) - Number(one.isFolder) || compare(one.name, other.name));
    return { entries: [...above, ...entries] };
  } catch (failure) {
    const isMissing = (failure as NodeJS.ErrnoException).code === 'ENOENT';
    return { entries: above, failure: isMissing ? 'This folder does not exist.' : 'This folder can not be opened.' };
  }
}

const leadsToFolder = (path: string): Promise<boolean> =>
  stat(path).then(
    (found) => found.isDirectory(),
    () => false,
  );
