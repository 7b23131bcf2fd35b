import { type ComponentType, StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { startI18n } from '../../../renderer/i18n/language.ts';
import { showTextHints } from '../../../renderer/ui/controls/text-hints.ts';
import { TextMenu } from '../../../renderer/ui/menus/text-menu.tsx';
import { useMotionVariables } from '../../../renderer/ui/motion-variables.ts';
import './kit.css';
import * as sections from './sections/index.ts';

/** Shows every part of the kit in each tone, size and state. A new section is one line in `sections/index.ts`. */

const title = (name: string) => name.replace(/(?<=.)[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);

function KitPage() {
  useMotionVariables();
  const entries = Object.entries<ComponentType>(sections);
  return (
    <div className="kit">
      <nav className="kit-index">
        {entries.map(([name]) => (
          <a key={name} href={`#${name}`}>
            {title(name)}
          </a>
        ))}
      </nav>
      <main className="kit-page">
        {entries.map(([name, Section]) => (
          <section key={name} id={name}>
            <h2>{title(name)}</h2>
            <Section />
          </section>
        ))}
      </main>
      <TextMenu />
    </div>
  );
}

startI18n();
showTextHints();
// Without a signed-in user, the window has the fixed size of the sign-in.
window.zelu?.window?.setEntryWindowSize(null).catch(() => {});
const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(
  <StrictMode>
    <KitPage />
  </StrictMode>,
);
