import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { it } from 'vitest';
import { QUICK_CAPTURE_MAX_UPLOAD_BYTES } from '../common/quick-capture.ts';
import { storeSession } from '../tests/support/account.ts';
import { dropFiles } from '../tests/support/drag.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { listeningOverlay, startButton } from '../tests/support/listening-page.ts';
import { prepareSound } from '../tests/support/sound.ts';
import { report, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys({ withService: true });
prepareSound();

/** Asks the main process again and again until a capture stands in the column, and answers the longest time in milliseconds. */
const longestRoundTrip = async () => {
  let longest = 0;
  while (!document.querySelector('[data-row-kind=capture]')) {
    const start = performance.now();
    await window.zelu?.listening.getState();
    longest = Math.max(longest, performance.now() - start);
  }
  return longest;
};

it('goes on answering while a large file is captured', async () => {
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  await startButton(page).click();
  const timeline = listeningOverlay(page).getByRole('region', { name: 'Timeline' });
  await timeline.waitFor();
  const file = join(journey.home.userData, 'Long.mp4');
  writeFileSync(file, Buffer.alloc(QUICK_CAPTURE_MAX_UPLOAD_BYTES, 'ftypmp42'));
  const [value] = await Promise.all([page.evaluate(longestRoundTrip), dropFiles(page, timeline, [file])]);
  report({
    name: 'capturing a file of 50 MiB, longest round trip to the main process',
    value,
    unit: 'ms',
    most: 100,
    fixedWork: await timeOfFixedWork(page),
  });
});
