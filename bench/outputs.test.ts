import { it } from 'vitest';
import { startSignedInClient, storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { report } from './support.ts';

const journey = prepareJourneys({ withService: true });

/** Counts what scripts write into the style of any element in ten seconds. */
async function countStyleWrites(): Promise<number> {
  let writes = 0;
  const observer = new MutationObserver((changes) => {
    writes += changes.length;
  });
  observer.observe(document, { attributes: true, attributeFilter: ['style'], subtree: true });
  await new Promise((resolve) => setTimeout(resolve, 10_000));
  observer.disconnect();
  return writes;
}

it('leaves an open outputs panel alone while nothing moves', async () => {
  await storeSession(journey.service, journey.home);
  const { routine } = await startSignedInClient(journey, `${journey.home.userData}-phone`);
  await routine.enableRoutineTemplate({ templateId: 'morning-brief', enableRequestId: 'bench' });
  const page = await journey.start().page();
  await page.locator('[data-chat-session-type="routine_chat"]', { hasText: 'Morning brief' }).click();
  await page.getByRole('button', { name: 'Outputs' }).click();
  await page.getByRole('dialog', { name: 'Outputs' }).getByText('No results yet').waitFor();
  // Until it has come to rest.
  await page.waitForTimeout(1000);
  const value = await page.evaluate(countStyleWrites);
  report({ name: 'styles written in ten seconds of an open outputs panel', value, unit: '', most: 0 });
});
