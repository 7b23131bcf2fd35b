import { expect, it } from 'vitest';
import { prepareJourneys } from '../../support/journey.ts';
import { Kit } from '../../support/kit.ts';
import { shoot } from '../../support/shots.ts';

process.env.JOURNEY_STYLE = ''; // The sky as users see it.
const journey = prepareJourneys();

it('follows the day: the sun rises, crosses the sky and sets, and the stars come out', async () => {
  const { page } = await Kit.open(journey);
  const section = page.locator('#Sky');
  const sun = section.locator('[data-sky-part="sun-disc"]');
  const stars = section.locator('[data-sky-part="stars"]');
  const show = async (hour: number) => {
    await section.getByLabel('Hour').fill(String(hour));
    for (const colorScheme of ['light', 'dark'] as const) {
      await page.emulateMedia({ colorScheme });
      await shoot(page, `sky-${hour}-${colorScheme}`);
    }
    const place = (await sun.count()) > 0 ? await sun.boundingBox() : null;
    return { sun: place && { x: place.x + place.width / 2, y: place.y + place.height / 2 }, stars: await stars.count() };
  };
  await section.locator('.kit-sky').scrollIntoViewIfNeeded();

  expect(await show(3)).toEqual({ sun: null, stars: 1 });
  const [morning, noon, evening] = [await show(6), await show(12), await show(18)].map(({ sun }) => sun ?? { x: 0, y: 0 });
  expect([morning?.x, noon?.x, evening?.x]).toEqual([morning?.x, noon?.x, evening?.x].sort((a = 0, b = 0) => a - b));
  expect(noon?.y).toBeLessThan(Math.min(morning?.y ?? 0, evening?.y ?? 0));
  expect(await show(21)).toEqual({ sun: null, stars: 1 });
});
