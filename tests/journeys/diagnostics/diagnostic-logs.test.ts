import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { prepareJourneys } from '../../support/journey.ts';
import { logsDirectory, readLogs } from '../../support/logs.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys();

const log = (series: Parameters<typeof readLogs>[1]) => readLogs(journey.home, series);

it('tells of the main process, the pages, Chromium and the native runtime', async () => {
  const application = journey.start();
  const page = await application.page();
  await page.evaluate(() => {
    console.warn('A record:', { meeting: 7, title: 'Plans' }, ['one', 2], new Map([['key', { a: 1 }]]));
    setTimeout(() => {
      throw new TypeError('Nobody catches this');
    });
  });
  const pages = await until(() => log('zelu-renderer').includes('Nobody catches this') && log('zelu-renderer'), 'the page log');
  expect(pages).toMatch(
    /^\S{24} WARN A record: \{meeting: 7, title: "Plans"\} \["one", 2\] Map\(1\) \{"key" => \{a: 1\}\} \{"line":\d+,.*"window":"main"\}$/m,
  );
  expect(pages).toMatch(/^\S{24} ERROR Uncaught TypeError: Nobody catches this\n {4}at /m);
  await application.waitForOutput('main services ready');
  await application.stop();

  expect(log('zelu-main')).toMatch(/^\S{24} INFO diagnostic logging started \{"logsDirectory":".*","packaged":true,"version":".*"\}\n/);
  // The last words of a process reach the disk as well.
  expect(log('zelu-main')).toMatch(/Chromium ended with code 0\n/);
  expect(log('chromium')).toContain('Nobody catches this');
  expect(log('sdk')).toContain('Core.setEnvironment');
});

it('works without logs where there can be none', async () => {
  mkdirSync(journey.home.userData, { recursive: true });
  writeFileSync(logsDirectory(journey.home), 'a file');
  const application = journey.start();
  await (await application.page()).evaluate(() => window.zelu?.window.whenReady());
  expect(application.output).toContain('[diagnostics] failed to open log files');
  expect(readFileSync(logsDirectory(journey.home), 'utf8')).toBe('a file');
});
