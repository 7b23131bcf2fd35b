import { sitePage } from '../site-page.ts';
import { type Attempt, displayNameOf } from './connectors.ts';

const SCRIPT = `
  const form = document.querySelector('form');
  async function decide(allow) {
    const body = JSON.stringify({ attempt: new URLSearchParams(location.search).get('attempt'), allow });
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

/** Where the user allows Zelu to use an app. */
export function consentPage(attempt: Attempt | undefined) {
  if (!attempt) return sitePage('Request ended', '<h1>This request has ended</h1><p>Connect the app again in Zelu.</p>');
  const name = displayNameOf(attempt);
  return sitePage(
    `Connect ${name}`,
    `<h1>Connect ${name}</h1><p>Zelu would like to use ${name}. This edition only remembers that you allowed it: it reads nothing from the app.</p>
<form><footer><button type="button">Deny</button><button type="submit" autofocus>Allow</button></footer></form>
<script>${SCRIPT}</script>`,
  );
}
