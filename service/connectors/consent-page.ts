import { sitePage } from '../site-page.ts';
import { type App, AUTH_STEP, calendarOf, findApp } from './apps.ts';
import { type Attempt, messageOf } from './connectors.ts';

const SCRIPT = `
  const form = document.querySelector('form');
  const [deny, allow] = form.querySelectorAll('button');
  const show = (title, text) => { document.querySelector('main').innerHTML = '<h1>' + title + '</h1><p>' + text + '</p>'; };
  const REFUSALS = { 413: 'This file is larger than 20 MB. Choose a smaller one.', 422: 'This is no calendar file. Choose one that ends in “.ics”, and unpack an archive first.' };
  async function decide(body) {
    body.set('attempt', new URLSearchParams(location.search).get('attempt'));
    deny.disabled = allow.disabled = true;
    const { ok, status } = await fetch('decide', { method: 'POST', body }).catch(() => ({}));
    if (ok) {
      show('Done', 'You can close this window and go back to Zelu.');
      return window.close();
    }
    if (status === 410) return show('This request has ended', 'Connect the app again in Zelu.');
    form.querySelector('[role=alert]').textContent = REFUSALS[status] ?? 'Zelu can’t be reached. Try again.';
    deny.disabled = allow.disabled = false;
  }
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    const body = new FormData(form);
    body.set('allow', 'on');
    decide(body);
  });
  deny.addEventListener('click', () => {
    const body = new FormData();
    body.set('step', form.step.value);
    decide(body);
  });`;

const CALENDAR_FIELD = '<label>Calendar file (.ics)<input type="file" name="calendar" accept=".ics,.ical,text/calendar"></label>';

/** What the user is told of each step. The last one is "auth". */
const QUESTIONS: Readonly<Record<string, (app: App) => string>> = {
  terms: ({ displayName }) => `First, agree that Zelu may set up ${displayName} for you. Then go back to Zelu for the next step.`,
  [AUTH_STEP]: (app) =>
    `Zelu would like to use ${app.displayName}. ${
      calendarOf(app)
        ? 'This edition can’t reach it, but reads a calendar file that you have exported there. Without one, your calendar stays empty.'
        : 'This edition only remembers that you allowed it: it reads nothing from the app.'
    }`,
};

/** Where the user allows Zelu to use an app, or sends the message that connects it. */
export function consentPage(attempt: Attempt | undefined) {
  const app = attempt && findApp(attempt.name);
  const step = app?.steps?.[attempt?.step ?? 0] ?? '';
  const question = QUESTIONS[step];
  if (app?.messaging) {
    const { id } = attempt as Attempt;
    return formPage(
      app,
      `<p>This message is ready. Send it to ${app.messaging.recipient}.</p>`,
      `<label>Message<input value="${messageOf(id)}" readonly></label>`,
      ['Discard', 'Send'],
    );
  }
  if (!app || !question) return sitePage('Request ended', '<h1>This request has ended</h1><p>Connect the app again in Zelu.</p>');
  return formPage(
    app,
    `<p>${question(app)}</p>`,
    step === AUTH_STEP && calendarOf(app) ? CALENDAR_FIELD : '',
    ['Deny', 'Allow'],
    attempt?.step,
  );
}

const formPage = ({ displayName }: App, text: string, fields: string, [no, yes]: readonly [string, string], step = 0) =>
  sitePage(
    `Connect ${displayName}`,
    `<h1>Connect ${displayName}</h1>${text}
<form><input type="hidden" name="step" value="${step}">${fields}<p role="alert"></p>
<footer><button type="button">${no}</button><button type="submit" autofocus>${yes}</button></footer></form>
<script>${SCRIPT}</script>`,
  );
