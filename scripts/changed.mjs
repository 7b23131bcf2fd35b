import { execFileSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';

/** Which tests somebody needs who has changed something: `npm test changed` runs them. */

const root = fileURLToPath(new URL('..', import.meta.url));
const JOURNEYS = 'tests/journeys';

const git = (...words) => execFileSync('git', words, { cwd: root, encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).trim();

/** The last commit that others have, too. */
export function sharedCommit() {
  for (const shared of ['@{upstream}', 'main']) {
    try {
      return git('merge-base', 'HEAD', shared);
    } catch {
      // A branch of one's own follows no other.
    }
  }
  return git('rev-parse', 'HEAD');
}

/** All files that differ from a commit, and those that are new. */
export const changedSince = (commit) =>
  [git('diff', '--name-only', commit), git('ls-files', '--others', '--exclude-standard')].flatMap((files) =>
    files.split('\n').filter(Boolean),
  );

/**
 * What the paths of their journeys contain. A feature has one name in every world, so changed folders and files name them:
 * the first part of a path after which journeys are named. What journeys share names none.
 */
export function journeysOf(files) {
  const nameOf = (part) => part.replace(/\..*/, '');
  const known = new Set(readdirSync(join(root, JOURNEYS), { recursive: true }).map((path) => nameOf(basename(path))));
  const named = files.flatMap((file) => {
    if (file.startsWith(`${JOURNEYS}/`)) return file;
    if (file.startsWith('tests/') || file.includes('.test.')) return [];
    const name = file
      .split('/')
      .slice(1)
      .map(nameOf)
      .find((part) => known.has(part));
    return name ? [`/${name}/`, `/${name}.`] : [];
  });
  return [...new Set(named)];
}
