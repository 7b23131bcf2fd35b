import { it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { openLink } from '../tests/support/links.ts';
import { longestTaskWhile, median, report, timeOfFixedWork } from './support.ts';

const journey = prepareJourneys({ withService: true });

/** Long sections open as plain text, which is quicker. */
const SECTIONS = 4;
const factsOf = (section: number) => Array.from({ length: 2000 / SECTIONS }, (_, index) => `- Fact ${section}.${index} is short`);
const sections = Array.from({ length: SECTIONS }, (_, section) => [`## Section ${section}`, '', ...factsOf(section), ''].join('\n'));
const textWith = (first: string) => `# Ada\n\n## Basics\n\n- ${first}\n\n${sections.join('\n')}`;

/** Presses "Save", and waits in the page until the document is shown again. */
async function save(): Promise<void> {
  const buttons = [...document.querySelectorAll('button')];
  buttons.find((button) => button.textContent === 'Save' && button.checkVisibility())?.click();
  while (!document.body.textContent?.includes('About you saved')) await new Promise((resolve) => setTimeout(resolve, 50));
}

it('saves a document of 2,000 facts', async () => {
  await storeSession(journey.service, journey.home);
  const page = await journey.start().page();
  await page.getByRole('button', { name: 'Account menu' }).waitFor();
  const times: number[] = [];
  for (let round = 0; round < 7; round++) {
    const started = performance.now();
    await journey.service.control('about-you', { account: 1, text: textWith(`Round ${round}`) });
    times.push(performance.now() - started);
  }
  const fixedWork = await timeOfFixedWork(page);
  report({ name: 'changing one of 2,000 facts in the service', value: median(times), unit: 'ms', most: 100, fixedWork });

  await openLink(page, 'zelu://memory/about-you');
  await page.getByRole('button', { name: 'Edit', exact: true }).click({ timeout: 60_000 });
  await page.locator('[data-markdown-editor]').getByText('Round 6').click({ timeout: 60_000 });
  await page.keyboard.type('Right at the top. ');
  const value = await longestTaskWhile(page, () => page.evaluate(save), 'tdur');
  report({ name: 'longest task while a document of 2,000 facts is saved', value, unit: 'ms', most: 100, fixedWork });
});
