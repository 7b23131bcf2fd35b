import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { environment } from '../platform/environment.mjs';
import { findChromium, findProgram } from '../platform/programs.mjs';
import { findRecogniser } from '../service/recogniser/find.mjs';

/**
 * Brings a fresh clone to the point where it can be built: npm packages and, from the system, Chromium and what records sound.
 * Needs nothing but Node, and is quick when nothing is missing.
 */

const root = fileURLToPath(new URL('..', import.meta.url));
const lockFile = join(root, 'package-lock.json');
const installedLock = join(root, 'node_modules', '.installed-lock');
/** What npm has installed. It writes this at the end of an installation, and removes it at the start of the next one. */
const npmsLock = join(root, 'node_modules', '.package-lock.json');

/** Something is missing that only the user can bring; the message says how. */
export class SetupError extends Error {}

async function run(command, words, options = {}) {
  const child = spawn(command, words, { cwd: root, stdio: ['ignore', 'inherit', 'inherit'], ...options });
  const [code] = await once(child, 'close').catch(() => []);
  return code === 0;
}

/** Whether an installation has come to its end, if only one for an earlier version of Zelu. */
export const hasPackages = () => existsSync(npmsLock);

/** Whether the user has installed the packages with npm, all in the versions that the lock names. */
function isInstalledByNpm(lock) {
  const { packages: installed } = JSON.parse(readFileSync(npmsLock, 'utf8'));
  const isInstalled = ([path, { version, integrity, optional }]) =>
    path === '' || (installed[path] ? installed[path].version === version && installed[path].integrity === integrity : optional);
  return Object.entries(JSON.parse(lock).packages).every(isInstalled);
}

export async function installPackages() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) throw new SetupError(`Zelu needs Node 20.19 or newer; this is ${process.version}.`);
  const lock = readFileSync(lockFile, 'utf8');
  if (hasPackages()) {
    // A copy of the lock is read faster than npm's own.
    if (existsSync(installedLock) && readFileSync(installedLock, 'utf8') === lock) return;
    if (isInstalledByNpm(lock)) return writeFileSync(installedLock, lock);
  }
  console.log('Installing npm packages …');
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm';
  // Older versions of npm run the script of a package that would download what only graphics cards need.
  const env = { ...process.env, ONNXRUNTIME_NODE_INSTALL: 'skip' };
  if (!(await run(npm, ['ci', '--no-audit', '--no-fund'], { env, shell: process.platform === 'win32' }))) {
    throw new SetupError('The npm packages could not be installed: see the messages above, then run "npm ci".');
  }
  writeFileSync(installedLock, lock);
}

/** What records sound. Without it, all but listening works. */
const RECORDER = { program: 'parec', name: 'pulseaudio-utils' };

/** Programs that the tests need beside Chromium, with the Debian package that has each. */
const TEST_PROGRAMS = {
  Xvfb: 'xvfb',
  openbox: 'openbox',
  'dbus-daemon': 'dbus-daemon',
  xdotool: 'xdotool',
  xrandr: 'x11-xserver-utils',
  pulseaudio: 'pulseaudio',
  flite: 'flite',
  [RECORDER.program]: RECORDER.name,
};

/** Without a font that has their signs, Chinese, Japanese and Korean are nothing but boxes. */
const SIGNS = { font: ':lang=ja:lang=ko:lang=zh-cn:lang=zh-tw', names: ['fonts-noto-cjk', 'fontconfig'] };

const hasFont = (pattern) => spawnSync('fc-list', [pattern], { encoding: 'utf8' }).stdout?.trim();

const WITHOUT_QUESTIONS = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
const LOCK_PATIENCE_MS = 60_000;

/** Asks the package manager, and again while another program holds a lock of it: its own `DPkg::Lock::Timeout` waits for one of three. */
async function askPackageManager(...words) {
  for (const end = Date.now() + LOCK_PATIENCE_MS; ; await sleep(1000)) {
    // It tells of the locks in the user's language otherwise.
    const options = { env: { ...WITHOUT_QUESTIONS, LC_ALL: 'C' }, stdio: ['ignore', 'inherit', 'pipe'] };
    const child = spawn('apt-get', words, options);
    let errors = '';
    child.stderr.setEncoding('utf8').on('data', (part) => (errors += part));
    const [code] = await once(child, 'close').catch(() => []);
    if (code !== 0 && /\block\b/.test(errors) && Date.now() < end) continue;
    process.stderr.write(errors);
    return code === 0;
  }
}

/** Chromium, and with `forTests` what the tests need beside it. */
export async function installPrograms({ forTests = false } = {}) {
  const missing = Object.entries(forTests ? TEST_PROGRAMS : {})
    .filter(([program]) => !findProgram(program))
    .map(([, name]) => name);
  if (forTests && process.platform === 'linux' && !hasFont(SIGNS.font)) missing.push(...SIGNS.names);
  if (!findChromium()) missing.unshift('chromium');
  if (missing.length === 0) return;
  const names = missing.join(' ');
  if (environment.ZELU_CHROMIUM && missing[0] === 'chromium')
    throw new SetupError(`ZELU_CHROMIUM names no program: ${environment.ZELU_CHROMIUM}`);
  if (!findProgram('apt-get')) throw new SetupError(`Zelu needs ${names}: install it, or name its program in the variable ZELU_CHROMIUM.`);
  if (process.getuid?.() !== 0) throw new SetupError(`Zelu needs ${names}. Install it with: sudo apt-get install ${names}`);
  console.log(`Installing ${names} …`);
  await askPackageManager('update', '-q');
  if (!(await askPackageManager('install', '-y', '-q', '--no-install-recommends', ...missing))) {
    throw new SetupError(`${names} could not be installed. Try: apt-get install ${names}`);
  }
}

/** Nobody waits for this: the start goes on, and listening works as soon as the package is there. */
function installForListening() {
  if (process.platform !== 'linux' || findProgram(RECORDER.program)) return;
  const { name } = RECORDER;
  if (process.getuid?.() !== 0 || !findProgram('apt-get')) {
    console.log(`Zelu can't listen yet: it needs ${name}. Install it with: sudo apt-get install ${name}`);
    return;
  }
  const command = `apt-get update -q; apt-get install -y -q --no-install-recommends ${name}`;
  const installation = spawn('sh', ['-c', command], { detached: true, stdio: 'ignore', env: WITHOUT_QUESTIONS });
  installation.on('error', () => {});
  installation.unref();
}

/** Installs what is missing and answers where Chromium is. */
export async function setUp(options) {
  await Promise.all([installPrograms(options), installPackages()]);
  installForListening();
  const { ZELU_RECOGNISER: folder } = environment;
  if (folder && !findRecogniser()) console.log(`Zelu understands no speech: there is no model in ZELU_RECOGNISER, ${folder}`);
  return { chromium: findChromium() };
}

/** Runs a command of the project; what only the user can mend is told in one line. */
export async function main(command) {
  try {
    process.exitCode = (await command()) ?? 0;
  } catch (failure) {
    console.error(failure instanceof SetupError ? failure.message : failure);
    process.exitCode = 1;
  }
}
