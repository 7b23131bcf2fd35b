import type { SignInState } from '../common/sign-in.ts';

/**
 * The first script of every page. The main window's document draws its splash by itself, so this one waits for that
 * picture and then brings the application. Loaded ahead by the document, that would be compiled anew at every start.
 * The pill loads the same document with "?floating=1", and much less code.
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

const isFloatingWindowSearch = (search: string): boolean => new URLSearchParams(search).get('floating') === '1';

async function openApplication(): Promise<void> {
  let signIn: SignInState | undefined;
  // The main process answers while the splash is drawn, so that the first thing after it is the user's workspace.
  window.zelu?.auth.getState().then(
    (state) => (signIn = state),
    () => {}, // The application asks again.
  );
  const storageCopies = window.zelu?.storageCopies.getAll().catch(() => undefined);
  await nextPicture();
  const { showApplication } = await import('./application.tsx');
  showApplication(signIn, await storageCopies);
}

if (isFloatingWindowSearch(window.location.search)) void import('./pill/page.tsx');
else void openApplication();
