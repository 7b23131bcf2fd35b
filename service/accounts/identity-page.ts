import { sitePage } from '../site-page.ts';
import type { Provider } from './identity-provider.ts';

const NAMES: Readonly<Record<Provider, string>> = { google: 'Google', apple: 'Apple' };

/** Tells the service the user's choice and closes the window. Where a browser doesn't let it, it says so. */
const SCRIPT = `
  const form = document.querySelector('form');
  async function decide(person) {
    const body = JSON.stringify({ attempt: new URLSearchParams(location.search).get('attempt'), ...person });
    const response = await fetch('decide', { method: 'POST', body }).catch(() => ({ ok: false }));
    document.querySelector('main').innerHTML = response.ok
      ? '<h1>Done</h1><p>You can close this window and go back to Zelu.</p>'
      : '<h1>This sign-in has ended</h1><p>Start it again in Zelu.</p>';
    if (response.ok) window.close();
  }
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    decide({ name: form.elements.name.value, email: form.elements.email.value });
  });
  form.querySelector('[type=button]').addEventListener('click', () => decide({}));`;

/** The one page on which a user of either provider says who signs in. */
export function identityPage(provider: Provider | undefined) {
  if (!provider) return sitePage('Sign-in ended', '<h1>This sign-in has ended</h1><p>Start it again in Zelu.</p>');
  return sitePage(
    `Sign in with ${NAMES[provider]}`,
    `<h1>Sign in with ${NAMES[provider]}</h1><p>Zelu would like to know who you are.</p>
<form><label>Name <input name="name" autocomplete="name" autofocus></label>
<label>Email address <input name="email" type="email" autocomplete="email" required pattern=".+@.+[.].+" title="name@example.com"></label>
<footer><button type="button">Deny</button><button type="submit">Allow</button></footer></form>
<script>${SCRIPT}</script>`,
  );
}
