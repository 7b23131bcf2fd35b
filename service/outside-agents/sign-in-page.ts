import type { Page } from '../answers.ts';
import { escapeHtml, sitePage } from '../site-page.ts';

/** What the browser shows of an agent's sign-in. It knows no user: Zelu does, and asks them. */

export const handoverPage = (name: string, handoff: string): Page =>
  sitePage(
    'Connect an agent to Zelu',
    `<h1>“${escapeHtml(name)}” would like to read your memory</h1>
<p>That is the name it gives itself. Zelu asks you whether to let it in, and then you can close this page.</p>
<footer><a href="zelu://agent-connect?request=${escapeHtml(handoff)}">Continue in Zelu</a></footer>`,
  );

export const endedPage = (): Page =>
  sitePage('Sign-in ended', '<h1>This sign-in has ended</h1><p>Ask your agent to connect to Zelu again.</p>');

export const refusedPage = (): Page =>
  sitePage(
    'Sign-in refused',
    '<h1>This agent can’t sign in</h1><p>It doesn’t ask in the way that it has to. Remove Zelu there, then add it again.</p>',
  );

/** Where somebody is sent who has only the code that an agent shows. */
export const codePage = (): Page =>
  sitePage(
    'Connect an agent to Zelu',
    '<h1>Enter the code in Zelu</h1><p>Open the settings of Zelu, and there the agents that may read your memory.</p>',
  );
