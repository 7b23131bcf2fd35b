import { cpSync, existsSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';
import { build, buildPages, isBuilt, root, stampOf } from '../../scripts/build.mjs';
import { holdBuild } from '../../scripts/builds.mjs';

declare module 'vitest' {
  interface ProvidedContext {
    /** Has a built application for each page of the tests, under the page's name. */
    testPages: string;
  }
}

const PAGES = 'tests/pages';
/** What an application with a page of the tests doesn't take over from Zelu. */
const NOT_SHARED = /^(pages|test-pages-.*|stamp|used-by-.*)$/;

/** Builds what has changed, once for all test files: the application, and the pages of the tests. */
export default async function setup(project: TestProject): Promise<void> {
  // A build chooses the mode "production" for this process, from which the tests would have it.
  const { NODE_ENV } = process.env;
  if (!isBuilt()) await build();
  // Whoever changes the sources while the tests run makes a new build, but takes this one from nobody.
  project.provide('testPages', await buildTestPages(holdBuild() as string));
  process.env.NODE_ENV = NODE_ENV;
}

async function buildTestPages(buildDirectory: string): Promise<string> {
  const stamp = stampOf(['common', 'renderer', 'scripts', PAGES, 'package-lock.json']);
  const directory = join(buildDirectory, `test-pages-${stamp.slice(0, 16)}`);
  if (existsSync(directory)) return directory;
  // Another run may build the same at this moment, so it appears only when it is whole.
  const unfinished = `${directory}-${process.pid}`;
  await Promise.all(
    readdirSync(join(root, PAGES)).map(async (page) => {
      await buildPages(join(PAGES, page), join(unfinished, page, 'pages'));
      // Copies, because the main process looks for all else in the folder where its own file is.
      for (const part of readdirSync(buildDirectory))
        if (!NOT_SHARED.test(part)) cpSync(join(buildDirectory, part), join(unfinished, page, part), { recursive: true });
    }),
  );
  try {
    renameSync(unfinished, directory);
  } catch {
    rmSync(unfinished, { recursive: true });
  }
  return directory;
}
