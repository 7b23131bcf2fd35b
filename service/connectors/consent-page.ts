import { sitePage } from '../site-page.ts';
import { AUTH_STEP, findApp } from './apps.ts';
import type { Attempt } from './connectors.ts';

const SCRIPT = `
  const form = document.querySelector('form');
  async function decide(allow) {
    const body = JSON.stringify({ attempt: new URLSearchParams(location.search).get('attempt'), step: Number(form.dataset.step), allow });
    const response = await fetch('decide', { method: 'POST', body }).catch(() => ({ ok: false }));
    document.querySelector('main').innerHTML = response.ok
      ? '<h1>Done</h1><p>You can close this window and go back to Zelu.</p>'
      : '<h1>This request has ended</h1><p>Connect the app again in Zelu.</p>';
    if (response.ok) window.close();
  }
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    decide(true);
  });
  form.querySelector('[type=button]').addEventListener('click', () => decide(false));`;

/** What the user is told of each step. The last one is "auth". */
const QUESTIONS: Readonly<Record<string, (name: string) => string>> = {
  terms: (name) => `First, agree that Zelu may set up ${name} for you. Then go back to Zelu for the next step.`,
  [AUTH_STEP]: (name) => `Zelu would like to use ${name}. This edition only remembers that you allowed it: it reads nothing from the app.`,
};

/** Where the user allows Zelu to use an app. */
export function consentPage(attempt: Attempt | undefined) {
  const app = attempt && findApp(attempt.name);
  const question = QUESTIONS[app?.steps?.[attempt?.step ?? 0] ?? ''];
  if (!app || !question) return sitePage('Request ended', '<h1>This request has ended</h1><p>Connect the app again in Zelu.</p>');
  const name = app.displayName;
  return sitePage(
    `Connect ${name}`,
    `<h1>Connect ${name}</h1><p>${question(name)}</p>
<form data-step="${attempt?.step}"><footer><button type="button">Deny</button><button type="submit" autofocus>Allow</button></footer></form>
<script>${SCRIPT}</script>`,
  );
}
