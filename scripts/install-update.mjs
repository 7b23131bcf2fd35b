import { cpSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { digestOf, PUBLIC_KEY_FILE, readSignedRelease } from '../platform/updates/signed-release.mjs';
import { addBuild, partsOf } from './builds.mjs';

/**
 * Makes a version that the application has downloaded and unpacked the newest build, and answers its folder.
 * Other programs could write where it lay, so its copy is checked: nothing starts that wasn't signed for the present build.
 */
export async function installUpdate({ directory, release }, presentBuild) {
  const { contents } = readSignedRelease(release, readFileSync(join(presentBuild, PUBLIC_KEY_FILE)));
  const build = await addBuild((build) => {
    // What a link leads to could change after it was checked.
    cpSync(directory, build, { recursive: true, dereference: true });
    if (digestOf(build, partsOf(build)) !== contents) throw new Error('Its files have changed since they were unpacked.');
  });
  rmSync(directory, { recursive: true, force: true });
  return build;
}
