import { setTimeout as sleep } from 'node:timers/promises';
import { it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { openLink } from '../tests/support/links.ts';
import { leaveListeningPage, startButton } from '../tests/support/listening-page.ts';
import { prepareSound } from '../tests/support/sound.ts';
import { report, workWhile } from './support.ts';

const sound = prepareSound();
const journey = prepareJourneys({ withService: true });

const ROUNDS = 4;
const ROUND_MS = 15_000;

it('shows the settings of a recording that runs at next to no cost', async () => {
  const player = sound.server.play('microphone', 440);
  journey.endsWith(() => player.stop());
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  await startButton(page).click();
  await leaveListeningPage(page);
  const settings = page.getByRole('dialog', { name: 'Settings' });
  const work = { open: 0, closed: 0 };
  // In turns, so that both have the same from whatever else this computer does.
  for (let round = 0; round < ROUNDS; round++) {
    await sleep(1000);
    work.closed += await workWhile(page, () => sleep(ROUND_MS));
    await openLink(page, 'zelu://settings');
    await settings.getByText('In use').waitFor();
    await sleep(1000);
    work.open += await workWhile(page, () => sleep(ROUND_MS));
    await page.keyboard.press('Escape');
    await settings.waitFor({ state: 'detached' });
  }
  const value = work.open / work.closed;
  report({ name: 'a minute of listening with the settings open, against closed', value, unit: 'times', most: 1.3 });
});
