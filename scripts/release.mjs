import { createHash } from 'node:crypto';
import { createReadStream, createWriteStream, mkdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { parseArgs } from 'node:util';
import { COMPATIBILITY_EPOCH, UPDATE_VERSION_PATTERN } from '../common/release-feed.mjs';
import { digestOf } from '../platform/updates/signed-release.mjs';
import { releaseFolder } from '../service/updates/release-folder.mjs';
import { dataDirectoryOf } from './local-service.mjs';
import { main, SetupError, setUp } from './setup.mjs';

/**
 * `npm run release 2.1.0`: builds that version and has the local service offer it to every running Zelu.
 * With `-- --minimum 2.1.0`, older versions install it without asking.
 */

async function pack(directory, names, file) {
  const { default: yazl } = await import('yazl');
  const archive = new yazl.ZipFile();
  for (const name of names) archive.addFile(join(directory, name), name.replaceAll('\\', '/'));
  archive.end();
  await pipeline(archive.outputStream, createWriteStream(file, { mode: 0o600 }));
}

async function sha512(file) {
  const hash = createHash('sha512');
  await pipeline(createReadStream(file), hash);
  return hash.digest('hex');
}

function readWords() {
  const { values, positionals } = parseArgs({ options: { minimum: { type: 'string' } }, allowPositionals: true });
  const [version = '', kept] = positionals;
  // Without "--" before it, npm takes the option away and leaves its value as one more word.
  const { npm_config_minimum: taken } = process.env;
  const minimum = values.minimum ?? (taken === 'true' ? kept : taken);
  if (!UPDATE_VERSION_PATTERN.test(version) || positionals.some((word) => word !== version && word !== minimum)) {
    throw new SetupError('Say which version: npm run release 2.1.0, or 2.1.0-nightly.20260131.');
  }
  return { version, minimum };
}

await main(async () => {
  const { version, minimum } = readWords();
  await setUp();
  const { default: semver } = await import('semver');
  if (minimum !== undefined && !(/^\d+\.\d+\.\d+$/.test(minimum) && semver.lte(minimum, version))) {
    throw new SetupError('The oldest version that may stay has three numbers, and is not newer than the release.');
  }
  const { buildProduct } = await import('./build.mjs');
  const { createFolder, partsOf } = await import('./builds.mjs');
  const { signRelease } = await import('./release-key.mjs');
  const directory = createFolder();
  const isNightly = version.includes('-nightly.');
  const published = releaseFolder(dataDirectoryOf('production'), isNightly ? 'nightly' : 'production');
  mkdirSync(published, { recursive: true, mode: 0o700 });
  const unfinished = join(published, `${process.pid}.zip`);
  try {
    await buildProduct(directory, { version });
    const names = partsOf(directory);
    await pack(directory, names, unfinished);
    const release = signRelease({
      version,
      compatibilityEpoch: COMPATIBILITY_EPOCH,
      minimumRequiredVersion: minimum,
      path: 'package.zip',
      size: statSync(unfinished).size,
      sha512: await sha512(unfinished),
      contents: digestOf(directory, names),
      time: new Date().toISOString(),
    });
    renameSync(unfinished, join(published, 'package.zip'));
    const information = `${unfinished}.json`;
    writeFileSync(information, JSON.stringify(release), { mode: 0o600 });
    renameSync(information, join(published, 'latest.json'));
  } finally {
    for (const left of [directory, unfinished]) rmSync(left, { recursive: true, force: true });
  }
  // Which versions run from this folder, nobody knows here.
  console.log(`Zelu ${version} is published. Every older ${isNightly ? 'nightly ' : ''}version finds it with Help > “Check for Updates…”.`);
});
