import type { Provider } from './identity-provider.ts';

const NAMES: Readonly<Record<Provider, string>> = { google: 'Google', apple: 'Apple' };

const STYLE = `
  :root { color-scheme: light dark; --page: light-dark(#f6f4f2, #1d1b1a); --card: light-dark(#fff, #282523); --text: light-dark(#211e1b, #f3efeb);
    --quiet: light-dark(#6a635d, #aaa29b); --line: light-dark(#dcd6d0, #46413d); --accent: light-dark(#1d5c63, #7fc2c9) }
  body { font: 15px/1.5 system-ui, sans-serif; color: var(--text); background: var(--page); margin: 0; min-height: 100vh; display: grid; place-items: center }
  main { box-sizing: border-box; width: min(380px, 100vw - 32px); padding: 32px; border-radius: 16px; background: var(--card) }
  h1 { font-size: 20px; line-height: 1.3; margin: 0 0 4px } p { margin: 0 0 24px; color: var(--quiet) }
  label { display: block; margin: 0 0 16px; font-size: 13px; color: var(--quiet) }
  input { box-sizing: border-box; display: block; width: 100%; margin-top: 4px; padding: 9px 12px; font: inherit; font-size: 15px; color: var(--text);
    background: transparent; border: 1px solid var(--line); border-radius: 8px }
  footer { display: flex; justify-content: flex-end; gap: 8px; margin-top: 24px }
  button { font: inherit; font-weight: 550; padding: 8px 18px; border-radius: 8px; border: 0; background: transparent; color: var(--text); cursor: pointer }
  button[type=submit] { background: var(--accent); color: var(--card) }
  :is(input, button):focus-visible { outline: 2px solid var(--accent); outline-offset: 1px }`;

const page = (title: string, content: string) => ({
  html: `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${title}</title><style>${STYLE}</style><main>${content}</main></html>`,
});

/** Tells the service the user's choice and closes the window. Where a browser doesn't let it, it says so. */
const SCRIPT = `
  const form = document.querySelector('form');
  async function decide(person) {
    const body = JSON.stringify({ attempt: new URLSearchParams(location.search).get('attempt'), ...person });
    const response = await fetch('decide', { method: 'POST', body });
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
  if (!provider) return page('Sign-in ended', '<h1>This sign-in has ended</h1><p>Start it again in Zelu.</p>');
  return page(
    `Sign in with ${NAMES[provider]}`,
    `<h1>Sign in with ${NAMES[provider]}</h1><p>Zelu would like to know who you are.</p>
<form><label>Name <input name="name" autocomplete="name" autofocus></label>
<label>Email address <input name="email" type="email" autocomplete="email" required></label>
<footer><button type="button">Deny</button><button type="submit">Allow</button></footer></form>
<script>${SCRIPT}</script>`,
  );
}
