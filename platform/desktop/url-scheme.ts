import { execFile } from 'node:child_process';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { programEnvironment } from './program-environment.ts';

export interface SchemeClaim {
  /** Such as "zelu". */
  readonly scheme: string;
  /** The application as people know it. */
  readonly name: string;
  readonly icon: string;
  /** The program and its arguments, which get the link as one more. */
  readonly command: readonly string[];
}

/** A word of a command line in a desktop entry. Some openers take quotes for a part of a word, so they come only where needed. */
const quoted = (word: string) =>
  /^[\w@+=:,./-]+$/.test(word)
    ? word
    : `"${word
        .replace(/["`$\\]/g, '\\$&')
        .replaceAll('\\', '\\\\')
        .replaceAll('%', '%%')}"`;

export const desktopEntry = ({ scheme, name, icon, command }: SchemeClaim): string => `[Desktop Entry]
Type=Application
Name=${name}
Icon=${icon}
Exec=${command.map(quoted).join(' ')} %u
MimeType=x-scheme-handler/${scheme};
NoDisplay=true
`;

/** Makes the application the one that opens links of that scheme. Does nothing where the same claim was made before. */
export async function claimScheme(claim: SchemeClaim): Promise<void> {
  if (process.platform !== 'linux') return;
  const folder = join(process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'applications');
  const name = `${claim.scheme}-links.desktop`;
  const path = join(folder, name);
  const entry = desktopEntry(claim);
  if ((await readFile(path, 'utf8').catch(() => '')) === entry) return;
  await mkdir(folder, { recursive: true });
  await writeFile(path, entry);
  try {
    await promisify(execFile)('xdg-mime', ['default', name, `x-scheme-handler/${claim.scheme}`], { env: programEnvironment() });
  } catch (failure) {
    // The next start tries again.
    await rm(path, { force: true });
    throw failure;
  }
}
