import { sitePage } from '../site-page.ts';
import { type AppFile, contentsOf, filesOf, namesOf } from './app-files.ts';
import { type App, AUTH_STEP, findApp } from './apps.ts';
import { type Attempt, messageOf } from './connectors.ts';

const SCRIPT = `
  const form = document.querySelector('form');
  const [deny, allow] = form.querySelectorAll('button');
  const [note, status] = form.querySelectorAll('p');
  const attempt = new URLSearchParams(location.search).get('attempt');
  const show = (title, text) => { document.querySelector('main').innerHTML = '<h1>' + title + '</h1><p>' + text + '</p>'; };
  const REFUSALS = { 413: 'tooLarge', 422: 'refusal' };
  const FULL = 'There is no room left for this on the disk. Make some, then try again.';
  const setBusy = (isBusy, text) => { form.querySelectorAll('button, input').forEach((each) => { each.disabled = isBusy; }); status.textContent = text; };
  async function send(path, body, file) {
    const { ok, status: code } = await fetch(path, { method: 'POST', body }).catch(() => ({}));
    if (ok) return true;
    if (code === 410) show('This request has ended', 'Connect the app again in Zelu.');
    note.textContent = file?.dataset[REFUSALS[code]] ?? (code === 507 ? FULL : 'Zelu can’t be reached. Try again.');
    setBusy(false, '');
    return false;
  }
  async function decide(body) {
    const { archive, calendar } = form;
    note.textContent = '';
    const isReading = body.has('allow') && archive?.files.length > 0;
    const meetings = body.has('allow') ? calendar?.files[0] : undefined;
    setBusy(true, isReading ? 'Zelu is reading your ' + archive.dataset.holds + '. Keep this page open, it can take some minutes.' : '');
    ['archive', 'calendar'].forEach((field) => body.delete(field));
    body.set('attempt', attempt);
    if (isReading && !(await send('archive?attempt=' + attempt, archive.files[0], archive))) return;
    const isSent = meetings ? send('calendar?attempt=' + attempt + '&step=' + form.step.value, meetings, calendar) : send('decide', body);
    if (!(await isSent)) return;
    show('Done', 'You can close this window and go back to Zelu.');
    window.close();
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

const fieldFor = (file: AppFile) => {
  const { field, label, accept, refusal, tooLarge } = file;
  return `<label>${label}<input type="file" name="${field}" accept="${accept}" data-holds="${contentsOf([file])}" data-refusal="${refusal}" data-too-large="${tooLarge}"></label>`;
};

const offerFiles = (app: App) => {
  const files = filesOf(app);
  if (files.length === 0) return 'This edition only remembers that you allowed it: it reads nothing from the app.';
  return `This edition can’t reach the app itself, but reads ${namesOf(files)} that you have exported there. Without one, it knows none of your ${contentsOf(files)}.`;
};

/** What the user is told of each step. The last one is "auth". */
const QUESTIONS: Readonly<Record<string, (app: App) => string>> = {
  terms: ({ displayName }) => `First, agree that Zelu may set up ${displayName} for you. Then go back to Zelu for the next step.`,
  [AUTH_STEP]: (app) => `Zelu would like to use ${app.displayName} through Composio. ${offerFiles(app)}`,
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
    step === AUTH_STEP ? filesOf(app).map(fieldFor).join('') : '',
    ['Deny', 'Allow'],
    attempt?.step,
  );
}

const formPage = ({ displayName }: App, text: string, fields: string, [no, yes]: readonly [string, string], step = 0) =>
  sitePage(
    `Connect ${displayName}`,
    `<h1>Connect ${displayName}</h1>${text}
<form><input type="hidden" name="step" value="${step}">${fields}<p role="alert"></p><p role="status"></p>
<footer><button type="button">${no}</button><button type="submit" autofocus>${yes}</button></footer></form>
<script>${SCRIPT}</script>`,
  );
