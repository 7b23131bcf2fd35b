import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { cpSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { PUBLIC_KEY_FILE } from '../platform/updates/signed-release.mjs';
import { addBuild, buildDirectory, replaceBuild, root } from './builds.mjs';
import { pageFiles } from './page-files.mjs';
import { publicKey } from './release-key.mjs';
import { themes } from './themes.mjs';

/** Builds the application: main process, local service, page scripts and pages. */

export { buildDirectory, root };

const { version: VERSION } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));

const SOURCES = ['bridge', 'common', 'main', 'platform', 'renderer', 'resources', 'service', 'scripts', 'package-lock.json'];

function git(...words) {
  try {
    return execFileSync('git', words, { cwd: root, encoding: 'utf8', stdio: ['ignore', 'pipe', 'ignore'] }).trim();
  } catch {
    return undefined;
  }
}

function* files(path) {
  const found = statSync(path, { throwIfNoEntry: false });
  if (!found) return;
  if (!found.isDirectory()) yield `${path} ${found.mtimeMs} ${found.size}`;
  else for (const name of readdirSync(path).sort()) yield* files(join(path, name));
}

/** Gives the text of a file that is imported with "?raw", as Vite does for the pages. */
const rawText = {
  name: 'raw-text',
  resolveId: { filter: { id: /\?raw$/ }, handler: (id, importer) => join(dirname(importer), id) },
  load: {
    filter: { id: /\?raw$/ },
    handler: (id) => ({ code: `export default ${JSON.stringify(readFileSync(id.slice(0, -4), 'utf8'))};`, moduleType: 'js' }),
  },
};

/**
 * Leaves language tables as files, which Node reads once they are needed: all of them in its scripts would delay the start.
 * Stands before `rawText`, which finds the files.
 */
const languageTables = {
  name: 'language-tables',
  load: {
    filter: { id: /\.json\?raw$/ },
    handler(id) {
      const fileName = relative(root, id.slice(0, -4)).replaceAll('/', '-');
      this.emitFile({ type: 'asset', fileName, source: readFileSync(id.slice(0, -4), 'utf8') });
      const code = `import { readFileSync } from 'node:fs';
        export default { toString: () => readFileSync(new URL('${fileName}', import.meta.url), 'utf8') };`;
      return { code, moduleType: 'js' };
    },
  },
};

/**
 * The same for pages, but for English, which stands in for what a language lacks. A text is looked up without waiting,
 * so the request doesn't return before its answer.
 */
const pageLanguageTables = {
  name: 'page-language-tables',
  enforce: 'pre',
  load: {
    filter: { id: /(?<!\ben)\.json\?raw$/ },
    handler: (id) => `import address from ${JSON.stringify(id.replace(/raw$/, 'url'))};
      export default {
        toString() {
          const request = new XMLHttpRequest();
          request.open('GET', address, false);
          request.send();
          return request.responseText;
        },
      };`,
  },
};

/** Names the present state of files and folders of the project. */
export function stampOf(paths) {
  const hash = createHash('sha256');
  for (const path of paths) for (const file of files(resolve(root, path))) hash.update(`${file}\n`);
  return hash.digest('hex');
}

/** The file that each commit and each checkout adds to. Asking git itself would take longer than all the rest. */
function headLog() {
  const git = join(root, '.git');
  const isFolder = statSync(git, { throwIfNoEntry: false })?.isDirectory() ?? true;
  return join(isFolder ? git : readFileSync(git, 'utf8').replace('gitdir:', '').trim(), 'logs', 'HEAD');
}

/** A build tells the commit that it was made of, so each one needs its own. */
export const sourceStamp = () => stampOf([...SOURCES, headLog()]);

export function isBuilt() {
  try {
    return readFileSync(join(buildDirectory, 'stamp'), 'utf8') === sourceStamp();
  } catch {
    return false;
  }
}

/** With any other letter, V8 takes two bytes for each, and more time. They are all in strings, patterns and comments. */
const asciiOnly = {
  name: 'ascii-only',
  generateBundle(_, files) {
    const escaped = (text) => {
      const letter = text.at(-1);
      return letter > '\x7f' ? `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}` : text;
    };
    // The letter after a backslash goes with it.
    for (const file of Object.values(files)) if (file.type === 'chunk') file.code = file.code.replace(/\\.|[^\0-\x7f]/gs, escaped);
  },
};

/** Builds the pages of a folder. */
export async function buildPages(folder, outDir, { quiet = true } = {}) {
  const { build } = await import('vite');
  // The environment of a test would choose React's slow development build.
  process.env.NODE_ENV = 'production';
  await build({
    root: join(root, folder),
    configFile: false,
    logLevel: quiet ? 'warn' : 'info',
    plugins: [themes, pageLanguageTables],
    build: {
      outDir,
      emptyOutDir: true,
      // Chromium knows light-dark() from version 123 on.
      target: 'chrome123',
      reportCompressedSize: false,
      // Pages come from this computer, so their size costs little.
      chunkSizeWarningLimit: 4000,
      // Packages mark their components with "use client", which means nothing here.
      rolldownOptions: { checks: { moduleLevelDirective: false }, output: { codeSplitting: pageFiles() } },
    },
  });
}

/** Builds the product, which whoever starts Zelu from now on gets. */
export async function build({ quiet = true } = {}) {
  await addBuild((directory) => buildProduct(directory, { quiet }));
}

/** Builds the product in a folder. */
export async function buildProduct(directory, options) {
  const stamp = sourceStamp();
  await buildInto(directory, options);
  // These files make the folder a packaged application of the production edition.
  writeFileSync(join(directory, 'packaged'), '');
  writeFileSync(join(directory, 'app-edition.txt'), 'production\n');
  writeFileSync(join(directory, PUBLIC_KEY_FILE), publicKey());
  writeFileSync(join(directory, 'stamp'), stamp);
}

/** Builds the development edition, in place of what the folder held. */
export function buildForDevelopment(directory, pages) {
  return replaceBuild(directory, (directory) => buildInto(directory, { packaged: false, pages }));
}

async function buildInto(buildDirectory, { version = VERSION, quiet = true, packaged = true, pages = 'renderer' }) {
  const { rolldown } = await import('rolldown');
  const icons = join(root, 'resources', 'icons');
  cpSync(icons, join(buildDirectory, 'icons'), { recursive: true, filter: (path) => !path.endsWith('dev') });
  if (!packaged) cpSync(join(icons, 'dev'), join(buildDirectory, 'icons'), { recursive: true });
  // For the pages that the local service shows in browsers.
  const font = 'node_modules/@fontsource-variable/inter/files/inter-latin-opsz-normal.woff2';
  cpSync(join(root, font), join(buildDirectory, 'inter.woff2'));
  const status = git('status', '--porcelain=v1', '--untracked-files=normal');
  const define = {
    BUILD_VERSION: JSON.stringify(version),
    BUILD_COMMIT: JSON.stringify(git('rev-parse', 'HEAD') ?? 'unknown'),
    BUILD_STATUS: JSON.stringify(status === undefined ? 'unknown' : status ? 'dirty' : 'clean'),
    BUILD_TIME: JSON.stringify(new Date().toISOString()),
  };

  const bundle = async (input, file, output, options = {}) => {
    const built = await rolldown({ input: join(root, input), transform: { define }, logLevel: 'warn', ...options });
    await built.write({ dir: buildDirectory, entryFileNames: file, ...output });
    await built.close();
  };
  // What is imported on demand stays a file of its own, and so do the many parts of x11, so that the start needn't read them.
  // All lie side by side: the code finds its build by the folder that it is in.
  const forNode = [
    { format: 'esm', chunkFileNames: '[name]-[hash].js' },
    { platform: 'node', plugins: [languageTables, rawText], external: ['better-sqlite3', 'onnxruntime-node', 'sharp', 'usocket', 'x11'] },
  ];
  // The two processes that run as long as Zelu: what V8 compiles of them is kept.
  const forKeeping = [
    {
      format: 'cjs',
      // Code that V8 has compiled earlier can't import.
      dynamicImportInCjs: false,
      chunkFileNames: '[name]-[hash].cjs',
      postBanner: '(function (exports, require, module, __filename, __dirname) {',
      postFooter: '})',
    },
    { ...forNode[1], plugins: [...forNode[1].plugins, asciiOnly] },
  ];
  const forPages = [
    { format: 'iife', name: 'shell', minify: true, codeSplitting: false },
    { platform: 'browser', plugins: [rawText] },
  ];
  await Promise.all([
    bundle('platform/compiled-code.ts', 'main.js', ...forNode),
    bundle('main/entry.ts', 'main.cjs', ...forKeeping),
    bundle('main/early-browser.ts', 'early-browser.js', ...forNode),
    bundle('main/files/printable-worker.ts', 'printable-worker.js', ...forNode),
    bundle('platform/compiled-code.ts', 'service.js', ...forNode),
    bundle('service/main.ts', 'service.cjs', ...forKeeping),
    bundle('service/recogniser/process.ts', 'recogniser.js', ...forNode),
    bundle('service/language/reader-worker.mjs', 'reader-worker.mjs', ...forNode),
    bundle('platform/calendars/worker.ts', 'calendar-worker.js', ...forNode),
    bundle('service/correspondence/worker.ts', 'archive-worker.js', ...forNode),
    bundle('service/files/documents/worker.ts', 'document-worker.js', ...forNode),
    bundle('platform/native/capture/helper.ts', 'capture-helper', ...forNode),
    // The local service hands it out, and it runs where nothing else of the application is.
    bundle('platform/local-agent/agent.ts', 'local-agent/bundle.js', { format: 'cjs', codeSplitting: false }, { platform: 'node' }),
    bundle('bridge/script.ts', 'bridge.js', ...forPages),
    bundle('platform/desktop/page/relay.ts', 'shell/relay.js', ...forPages),
    bundle('platform/desktop/page/port.ts', 'shell/port.js', ...forPages),
    bundle('platform/desktop/page/file-dialog.ts', 'shell/file-dialog.js', ...forPages),
    bundle('platform/desktop/page/message.ts', 'shell/message.js', ...forPages),
    bundle('platform/desktop/page/privacy-settings.ts', 'shell/privacy-settings.js', ...forPages),
    bundle('platform/desktop/page/menu-bar.ts', 'shell/menu-bar.js', ...forPages),
    bundle('platform/desktop/page/region-capture.ts', 'shell/region-capture.js', ...forPages),
    bundle('platform/desktop/page/permission-cards.ts', 'shell/permission-cards.js', ...forPages),
    buildPages(pages, join(buildDirectory, 'pages'), { quiet }),
    buildPages('renderer/files/pdf', join(buildDirectory, 'pdf'), { quiet }),
  ]);
  // The look of what is drawn there, and the fonts and tables that some files take for granted.
  for (const part of ['cmaps', 'iccs', 'standard_fonts', 'wasm', 'web/images', 'web/pdf_viewer.css'])
    cpSync(join(root, 'node_modules/pdfjs-dist', part), join(buildDirectory, 'pdf', part), { recursive: true });
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await build({ quiet: false });
