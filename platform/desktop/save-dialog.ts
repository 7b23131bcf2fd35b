import { readdir, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, resolve, sep } from 'node:path';
import { Disposers } from '../../common/disposers.ts';
import type { Desktop, Rectangle, SaveDialogOptions } from './api.ts';
import { BLANK_PATH, type FolderEntry, type FolderLook, type SaveAnswer } from './page/protocol.ts';

const SIZE = { width: 560, height: 440 };
const MINIMUM_SIZE = { width: 400, height: 300 };

let nextId = 1;

/** Asks in a window of its own, whose page runs the script. */
export function showSaveDialog(desktop: Desktop, bridgeScript: string, { path, parent }: SaveDialogOptions): Promise<string | undefined> {
  const channel = `save-dialog-${nextId++}`;
  const window = desktop.openWindow({
    path: BLANK_PATH,
    bridgeScript,
    scriptArguments: [channel, path],
    title: 'Save As',
    bounds: centered(parent?.bounds ?? desktop.primaryDisplay.workArea),
    minimumSize: MINIMUM_SIZE,
    backgroundColor: desktop.shouldUseDarkColors ? '#161619' : '#f9f7f5',
    parent,
  });
  window.once('ready-to-show', () => window.focus());

  const base = dirname(path);
  let chosen: string | undefined;
  const disposers = new Disposers();
  disposers.add(desktop.handle(`${channel}.look`, (text: string) => lookAt(text, base)));
  disposers.add(
    desktop.handle(`${channel}.save`, async ({ text, replaces }: { text: string; replaces: boolean }): Promise<SaveAnswer> => {
      const wanted = toPath(text, base);
      const found = await stat(wanted).catch(() => undefined);
      if (found?.isDirectory() || isFolderName(text)) return 'folder';
      if (found && !replaces) return 'exists';
      chosen = wanted;
      window.destroy();
      return 'accepted';
    }),
  );
  disposers.add(desktop.handle(`${channel}.cancel`, () => window.destroy()));
  if (parent) disposers.add(parent.once('closed', () => window.destroy()));
  return new Promise((resolve) => {
    window.once('closed', () => {
      disposers.dispose();
      resolve(chosen);
    });
  });
}

function centered({ x, y, width, height }: Rectangle): Rectangle {
  return { ...SIZE, x: Math.round(x + (width - SIZE.width) / 2), y: Math.round(y + (height - SIZE.height) / 2) };
}

const isFolderName = (text: string) => text.endsWith('/') || text.endsWith(sep);

/** Reads what stands in the path field as people write paths. */
const toPath = (text: string, base: string) => resolve(base, text.replace(/^~(?=$|[/\\])/, homedir()));

/** The folder that a path leads to, so far as it has been typed. Hidden files stay out. */
export async function lookAt(text: string, base: string): Promise<FolderLook> {
  const path = toPath(text, base);
  const folder = isFolderName(text) ? path : dirname(path);
  const file = isFolderName(text) ? '' : basename(path);
  const toFolder = (name: string): FolderEntry => ({ name, isFolder: true, path: join(folder, name, file || sep) });
  const above = dirname(folder) === folder ? [] : [toFolder('..')];
  try {
    const found = await readdir(folder, { withFileTypes: true });
    const entries = await Promise.all(
      found
        .filter(({ name }) => !name.startsWith('.'))
        .map(async (entry) => {
          const isFolder = entry.isDirectory() || (entry.isSymbolicLink() && (await leadsToFolder(join(folder, entry.name))));
          return isFolder ? toFolder(entry.name) : { name: entry.name, isFolder, path: join(folder, entry.name) };
        }),
    );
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
