import type { Locator } from 'playwright-core';

interface Box {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/**
 * Where something is on the page once it rests, whatever is still loaded or measured around it. Pictures are counted, not time:
 * on a busy machine they are late, and so is all that moves.
 */
export const placeAtRest = (locator: Locator, pictures = 5): Promise<Box> =>
  locator.evaluate(async (element, pictures) => {
    const look = (): Box => element.getBoundingClientRect().toJSON();
    let place = look();
    for (let still = 0; still < pictures; still++) {
      await new Promise(requestAnimationFrame);
      const next = look();
      if (JSON.stringify(next) !== JSON.stringify(place)) still = -1;
      place = next;
    }
    return place;
  }, pictures);
