import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { type Judgement, judgeRecap } from '../../tests/support/talk/judge-recap.ts';
import { allTalks, type Talk, type TalkFolder } from '../../tests/support/talk/noted-talks.ts';
import { ServiceContext } from '../context.ts';
import { Chapters } from '../timeline/chapters.ts';
import { RecapWriter } from './writer.ts';

/** The recaps have learned from what is noted, so only the others tell how good they are. How much of what matters one has to tell, and how many of its lines may be worthless, in hundredths. */
const LIMITS: Readonly<Record<TalkFolder, { readonly leastTold: number; readonly mostBad: number }>> = {
  noted: { leastTold: 40, mostBad: 36 },
  unseen: { leastTold: 50, mostBad: 45 },
};
/** So many lines may still tell what was said before people found something better. */
const MOST_OUTDATED = 5;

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

/** A third of what is noted is enough to judge by. */
const ALL = (['noted', 'unseen'] as const).flatMap((folder) =>
  allTalks(folder).flatMap(([name, talk], at) => (folder === 'noted' && at % 3 > 0 ? [] : [[name, folder, talk] as const])),
);

it.each(ALL)('tells what mattered in "%s", a talk that is %s', async (_, folder, talk) => {
  const { told, lines, bad, outdated } = await judge(talk);
  const kinds = Object.values(told);
  const share = inHundredths(
    kinds.reduce((sum, each) => sum + each.told, 0),
    kinds.reduce((sum, { all }) => sum + all, 0),
  );
  const report = Object.entries(told).map(
    ([kind, { told, all, missing }]) => `${kind} ${told} of ${all}${missing.map((text) => `\n    lacks ${text}`).join('')}`,
  );
  const sum = `${talk.title}: ${share} % told, ${inHundredths(bad.length, lines)} % of ${lines} lines are bad`;
  console.log([sum, ...(folder === 'noted' ? [...report, ...bad.map((line) => `  bad ${line}`)] : [])].join('\n'));
  expect(outdated.length).toBeLessThanOrEqual(MOST_OUTDATED);
  expect(share).toBeGreaterThanOrEqual(LIMITS[folder].leastTold);
  expect(inHundredths(bad.length, lines)).toBeLessThanOrEqual(LIMITS[folder].mostBad);
});
