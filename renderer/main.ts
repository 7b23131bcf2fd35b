/**
 * The first script of every page. The document draws its splash by itself, so this one waits for that picture
 * and then brings the application, which the document has begun to load by then.
 */

/** A page that nobody can see draws nothing. */
const LONGEST_WAIT_MS = 200;

/** Resolves right after the next picture. */
function nextPicture(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, LONGEST_WAIT_MS);
  });
}

void nextPicture().then(() => import('./application.ts'));
