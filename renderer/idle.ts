/** A page that is busy for so long gets its turn all the same. */
const LONGEST_WAIT_MS = 2000;

/** Resolves when the page has nothing else to do. */
export const nextIdleTime = () => new Promise((resolve) => requestIdleCallback(resolve, { timeout: LONGEST_WAIT_MS }));
