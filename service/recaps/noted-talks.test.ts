import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { type Judgement, judgeRecap } from '../../tests/support/talk/judge-recap.ts';
import { allTalks, type Talk, type TalkFolder } from '../../tests/support/talk/noted-talks.ts';
import { ServiceContext } from '../context.ts';
import { Chapters } from '../timeline/chapters.ts';
import { RecapWriter } from './writer.ts';

interface Limits {
  /** How much of what matters has to be told, and how many lines may be worthless, in hundredths. */
  readonly leastTold: number;
  readonly mostBad: number;
}

/** The recaps have learned from what is noted, so only the others tell how good they are. */
const LIMITS: Readonly<Record<TalkFolder, Limits>> = { noted: { leastTold: 70, mostBad: 28 }, unseen: { leastTold: 69, mostBad: 22 } };
/** People differ in what they find worth noting. */
const LIMITS_OF_ONE: Limits = { leastTold: 35, mostBad: 50 };
/** So many lines of a hundred may still tell what was said before people found something better: they tell how it went, too. */
const MOST_OUTDATED = 25;

async function judge(talk: Talk): Promise<Judgement> {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-talk-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  try {
    const { account } = context.identity.accounts.enter({ email: 'user@example.com', name: talk.names[0] ?? '' }, 'email');
    new Chapters(context);
    new RecapWriter({ ...context, takeFailure: () => false });
    return await judgeRecap(context, account, talk);
  } finally {
    context.close();
    rmSync(directory, { recursive: true });
  }
}

const inHundredths = (part: number, whole: number) => Math.round((100 * part) / Math.max(1, whole));

/** Some of what is noted are enough to judge by. */
const EACH_NOTED = 6;
const ALL = (['noted', 'unseen'] as const).flatMap((folder) =>
  allTalks(folder).flatMap(([name, talk], at) => (folder === 'noted' && at % EACH_NOTED > 0 ? [] : [[name, folder, talk] as const])),
);

interface Sum {
  told: number;
  noted: number;
  bad: number;
  lines: number;
}
const sums: Readonly<Record<TalkFolder, Sum>> = {
  noted: { told: 0, noted: 0, bad: 0, lines: 0 },
  unseen: { told: 0, noted: 0, bad: 0, lines: 0 },
};

it.each(ALL)('tells what mattered in "%s", a talk that is %s', async (_, folder, talk) => {
  const { told, lines, bad, outdated } = await judge(talk);
  const kinds = Object.values(told);
  const [have, all] = [kinds.reduce((sum, each) => sum + each.told, 0), kinds.reduce((sum, each) => sum + each.all, 0)];
  const sumOfAll = sums[folder];
  sumOfAll.told += have;
  sumOfAll.noted += all;
  sumOfAll.bad += bad.length;
  sumOfAll.lines += lines;
  const share = inHundredths(have, all);
  const report = Object.entries(told).map(
    ([kind, { told, all, missing }]) => `${kind} ${told} of ${all}${missing.map((text) => `\n    lacks ${text}`).join('')}`,
  );
  const sum = `${talk.title}: ${share} % told, ${inHundredths(bad.length, lines)} % of ${lines} lines are bad`;
  console.log([sum, ...(folder === 'noted' ? [...report, ...bad.map((line) => `  bad ${line}`)] : [])].join('\n'));
  expect(inHundredths(outdated.length, lines)).toBeLessThanOrEqual(MOST_OUTDATED);
  expect(share).toBeGreaterThanOrEqual(LIMITS_OF_ONE.leastTold);
  expect(inHundredths(bad.length, lines)).toBeLessThanOrEqual(LIMITS_OF_ONE.mostBad);
});

it.each(['noted', 'unseen'] as const)('tells most of what mattered in all that are %s', (folder) => {
  const { told, noted, bad, lines } = sums[folder];
  console.log(`${folder}: ${inHundredths(told, noted)} % told, ${inHundredths(bad, lines)} % of ${lines} lines are bad`);
  expect(inHundredths(told, noted)).toBeGreaterThanOrEqual(LIMITS[folder].leastTold);
  expect(inHundredths(bad, lines)).toBeLessThanOrEqual(LIMITS[folder].mostBad);
});
