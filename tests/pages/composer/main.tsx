/*
 * Renders one labelled section with a composer for each entry of `STATES`, after starting the
 * translations.
 */
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { startI18n } from '../../../renderer/i18n/language.ts';
import { useMotionVariables } from '../../../renderer/ui/motion-variables.ts';
import { ZeluToaster } from '../../../renderer/ui/notices/toaster.tsx';
import './composer.css';
import { STATES } from './states.ts';
import { TestComposer } from './test-composer.tsx';

/** The composer of the chat without a chat: in each of its states, or in the one that the address names. */

function ComposerPage() {
  useMotionVariables();
  // Without the parameter this is null and each state is shown; `?state=chips` leaves one, and an
  // unknown name leaves none.
  const wanted = new URLSearchParams(location.search).get('state');
  return (
    <main className="composers">
      {Object.entries(STATES)
        .filter(([name]) => wanted === null || name === wanted)
        .map(([name, state]) => (
          <section key={name} aria-label={name}>
            <h2>{name}</h2>
            <TestComposer {...state} />
          </section>
        ))}
      <ZeluToaster />
    </main>
  );
}

startI18n();
// In a plain browser there is no `window.zelu`, and the whole chain is skipped, `catch` included.
// In the application, a rejected call must not disturb the page.
window.zelu?.window?.setEntryWindowSize(null).catch(() => {});
const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(
  <StrictMode>
    <ComposerPage />
  </StrictMode>,
);
