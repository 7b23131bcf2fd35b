import { existsSync } from 'node:fs';

/**
 * Chromium as an application needs it: no browser's welcome, no account of its makers, and no word to their servers,
 * since Zelu works on this computer alone.
 */

/** An address at which nobody answers: Chromium itself refuses to connect to this port. */
const NOWHERE = 'http://localhost:1/';

/**
 * The servers that Chromium calls unasked, at its start or later. None has pictures that a page could show.
 * A proxy looks names up itself, so behind one, the switches below must do alone.
 */
const MAKERS_HOSTS = [
  'accounts.google.com',
  'android.clients.google.com',
  'clients2.google.com',
  'clientservices.googleapis.com',
  'content-autofill.googleapis.com',
  'mtalk.google.com',
  'optimizationguide-pa.googleapis.com',
  'safebrowsing.googleapis.com',
  'update.googleapis.com',
];

const DISABLED_FEATURES = [
  'Translate',
  'MediaRouter',
  'OptimizationHints',
  'AutofillServerCommunication',
  'NetworkTimeServiceQuerying',
  // With it, Chromium keeps the compiled scripts of the pages, but compiles them anew at every start.
  'BackgroundResourceFetch',
  // A process for a window that may never come would start beside the first one's, and delay it.
  'SpareRendererForSitePerProcess',
  // In the viewer of PDF files, one would send them to the makers' servers, the other draw on them what no file keeps.
  'PdfSaveToDrive',
  'PdfInk2',
];

const ENABLED_FEATURES = [
  // Else a file that is shown in a frame could draw to itself what the user types beside it.
  'BlockingFocusWithoutUserActivation',
  // The first page waits for it, and another process takes longer to come up than a thread.
  'NetworkServiceInProcess2',
  // Else a date's field has the order of the system's language: 2 January would be read as 1 February.
  'LangAttributeAwareFormControlUI',
  // Older versions have it, too, but switched off: the header of a table that scrolls sideways would leave with its first rows.
  'SingleAxisScrollContainers',
];

/** The switches of every Chromium that the application starts. `hostRules` say where further names lead. */
export function commonSwitches(directory: string, hostRules: readonly string[] = []): string[] {
  const rules = [...hostRules, ...MAKERS_HOSTS.map((host) => `MAP ${host} ~NOTFOUND`)];
  return [
    `--user-data-dir=${directory}`,
    `--host-resolver-rules=${rules.join(', ')}`,
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-background-networking',
    '--disable-component-update',
    `--component-updater=url-source=${NOWHERE}`,
    `--gaia-url=${NOWHERE}`,
    `--google-base-url=${NOWHERE}`,
    `--gcm-checkin-url=${NOWHERE}`,
    '--disable-sync',
    '--disable-breakpad',
    `--disable-features=${DISABLED_FEATURES.join()}`,
    `--enable-features=${ENABLED_FEATURES.join()}`,
    '--use-mock-keychain',
    '--password-store=basic',
    // A bar in each window would otherwise warn of the rules above, and root of the missing sandbox.
    '--test-type',
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  ];
}

export const logSwitches = (file: string | undefined): string[] => (file ? ['--enable-logging', `--log-file=${file}`] : []);

/** What the system shows of a graphics card, be it a real one or that of the computer around a virtual one. */
const GRAPHICS_DEVICES = ['/dev/dri', '/dev/nvidiactl', '/dev/dxg'];

/** Pages can't find out by themselves: Chromium draws with WebGL in either case. */
export const hasGraphicsCard = (): boolean => process.platform !== 'linux' || GRAPHICS_DEVICES.some((device) => existsSync(device));

/**
 * Without a graphics card, pages draw with WebGL all the same. Chromium is told so where that is known,
 * because it would look for a card first, and show its first window later.
 */
export function graphicsSwitches(): string[] {
  return hasGraphicsCard() ? ['--enable-unsafe-swiftshader'] : ['--use-gl=angle', '--use-angle=swiftshader-webgl'];
}
