import { readdir, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, extname, join, resolve, sep } from 'node:path';
import { i18n } from '../../common/i18n/i18n.ts';
import type { Desktop, OpenDialogOptions, SaveDialogOptions } from './api.ts';
import { openDialog } from './dialog-window.ts';
import type { FileDialogTexts, FileDialogWords, FolderEntry, FolderLook, OpenAnswer, SaveAnswer } from './page/protocol.ts';

/** Where the user has last opened files. */
let openedFolder = homedir();

export async function showSaveDialog(
  desktop: Desktop,
  bridgeScript: string,
  { path, extensions, parent }: SaveDialogOptions,
): Promise<string | undefined> {
  const base = dirname(path);
  let chosen: string | undefined;
  const title = i18n.t('desktop.fileDialog.saveAs');
  const scriptArguments: FileDialogWords = [path, 'save', textsOf(title, i18n.t('common.save'))];
  await openDialog(desktop, { title, bridgeScript, scriptArguments, parent }, (close) => ({
    look: (text: string) => lookAt(text, base, extensions),
    async save({ text, replaces }: { text: string; replaces: boolean }): Promise<SaveAnswer> {
      const typed = toPath(text, base);
      if (isFolderName(text) || (await leadsToFolder(typed))) return 'folder';
      const wanted = withEnding(typed, extensions);
      const isTaken = await stat(wanted).catch(() => undefined);
      if (isTaken && !replaces) return { taken: basename(wanted) };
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
  { title, extensions, asker }: OpenDialogOptions,
): Promise<readonly string[]> {
  const base = openedFolder;
  let chosen: readonly string[] = [];
  const texts = textsOf(i18n.t('desktop.fileDialog.lookIn'), i18n.t('desktop.fileDialog.open'));
  const scriptArguments: FileDialogWords = [join(base, sep), 'open', texts];
  await openDialog(desktop, { title, bridgeScript, scriptArguments, asker }, (close) => ({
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

/** The page fills in what the user does there, so it gets the placeholders as they are. */
function textsOf(caption: string, accept: string): string {
  const texts: FileDialogTexts = {
    caption,
    accept,
    cancel: i18n.t('common.cancel'),
    openMany: i18n.t('desktop.fileDialog.openMany'),
    taken: i18n.t('desktop.fileDialog.taken'),
    replace: i18n.t('desktop.fileDialog.replace'),
    missing: i18n.t('desktop.fileDialog.missing'),
  };
  return JSON.stringify(texts);
}

const isFolderName = (text: string) => text.endsWith('/') || text.endsWith(sep);

/** Reads what stands in the path field as people write paths. */
const toPath = (text: string, base: string) => resolve(base, text.replace(/^~(?=$|[/\\])/, homedir()));

/** The file as it will be called: nobody has to type its ending. */
const withEnding = (path: string, extensions: readonly string[] = []) =>
  extensions.length === 0 || extensions.includes(extensionOf(path)) ? path : `${path}.${extensions[0]}`;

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
    return { entries: above, failure: i18n.t(isMissing ? 'desktop.fileDialog.folderMissing' : 'desktop.fileDialog.folderClosed') };
  }
}

const leadsToFolder = (path: string): Promise<boolean> =>
  stat(path).then(
    (found) => found.isDirectory(),
    () => false,
  );
