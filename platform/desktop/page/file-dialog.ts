import type { PagePort } from '../../../common/page-port.ts';
import page from './file-dialog.html?raw';
import type { FileDialogTexts, FileDialogWords, FolderEntry, FolderLook, OpenAnswer, SaveAnswer } from './protocol.ts';

/**
 * The page of the file dialogs: a path to edit, and the folder that it leads to. To save, one picks a place; to open,
 * any number of the files shown. The main process knows the files.
 */

declare const pagePort: PagePort;
declare const processArguments: readonly [channel: string, ...FileDialogWords];

const [channel, proposed, form, words] = processArguments;
const texts = JSON.parse(words) as FileDialogTexts;
const isOpening = form === 'open';

const ask = <A>(what: 'look' | 'save' | 'open' | 'cancel', payload?: unknown) =>
  pagePort.request(`${channel}.${what}`, payload) as Promise<A>;

addEventListener('DOMContentLoaded', () => {
  document.body.innerHTML = page;
  for (const place of document.querySelectorAll<HTMLElement>('[data-text]'))
    place.textContent = texts[place.dataset.text as keyof FileDialogTexts];
  const element = <T extends HTMLElement>(id: string) => document.getElementById(id) as T;
  const field = element<HTMLInputElement>('path');
  const entries = element('entries');
  const question = element<HTMLDialogElement>('question');
  /** The paths of the files to open. */
  const picked = new Set<string>();

  async function look(): Promise<void> {
    const text = field.value;
    const { entries: found, failure } = await ask<FolderLook>('look', text);
    // The user has typed on.
    if (field.value !== text) return;
    picked.clear();
    showCount();
    entries.replaceChildren(...found.map(toRow), ...(failure ? [toLine(failure)] : []));
  }

  function toRow({ name, isFolder, path }: FolderEntry): HTMLElement {
    const row = document.createElement('button');
    row.type = 'button';
    row.toggleAttribute('data-folder', isFolder);
    const label = document.createElement('span');
    label.textContent = name;
    row.append(element<HTMLTemplateElement>(isFolder ? 'folder' : 'file').content.cloneNode(true), label);
    if (isFolder || !isOpening) {
      row.onclick = () => write(path);
      return row;
    }
    row.ariaPressed = 'false';
    row.onclick = () => {
      row.ariaPressed = String(!picked.delete(path));
      if (row.ariaPressed === 'true') picked.add(path);
      showCount();
    };
    row.ondblclick = () => void open([path]);
    return row;
  }

  function showCount(): void {
    const { size } = picked;
    element('accept').textContent = size > 1 ? texts.openMany.replace('{{count}}', `${size}`) : texts.accept;
  }

  /** Writes a path into the field, with the file's name selected up to its ending. */
  function write(text: string): void {
    field.value = text;
    field.focus();
    const name = Math.max(text.lastIndexOf('/'), text.lastIndexOf('\\')) + 1;
    const ending = text.lastIndexOf('.');
    field.setSelectionRange(name, ending > name ? ending : text.length);
    void look();
  }

  async function save(replaces: boolean): Promise<void> {
    const text = field.value;
    const answer = await ask<SaveAnswer>('save', { text, replaces });
    if (answer === 'folder') write(/[/\\]$/.test(text) ? text : `${text}/`);
    if (typeof answer === 'string') return;
    element('words').textContent = texts.taken.replace('{{name}}', () => answer.taken);
    question.returnValue = '';
    question.showModal();
  }

  async function open(paths: readonly string[]): Promise<void> {
    const answer = await ask<OpenAnswer>('open', paths);
    if (answer === 'folder') write(`${field.value.replace(/[/\\]$/, '')}/`);
    if (answer === 'missing') entries.replaceChildren(toLine(texts.missing));
  }

  field.oninput = () => void look();
  element('dialog').onsubmit = (event) => {
    event.preventDefault();
    void (isOpening ? open(picked.size > 0 ? [...picked] : [field.value]) : save(false));
  };
  question.onclose = () => question.returnValue === 'replace' && void save(true);
  element('cancel').onclick = () => void ask('cancel');
  addEventListener('keydown', ({ key }) => {
    if (key === 'Escape' && !question.open) void ask('cancel');
    const row = document.activeElement?.closest('#entries button');
    const next = { ArrowDown: row ? row.nextElementSibling : entries.firstElementChild, ArrowUp: row?.previousElementSibling }[key];
    if (next instanceof HTMLButtonElement) next.focus();
  });
  write(proposed);
});

function toLine(text: string): HTMLElement {
  const line = document.createElement('p');
  line.textContent = text;
  return line;
}
