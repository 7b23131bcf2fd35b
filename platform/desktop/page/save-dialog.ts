import type { PagePort } from '../../../common/page-port.ts';
import type { FolderEntry, FolderLook, SaveAnswer } from './protocol.ts';
import page from './save-dialog.html?raw';

/** The page of the save dialog: a path to edit, and the folder that it leads to. The main process knows the files. */

declare const pagePort: PagePort;
declare const processArguments: readonly [channel: string, path: string];

const [channel, proposed] = processArguments;

const ask = <A>(what: 'look' | 'save' | 'cancel', payload?: unknown) => pagePort.request(`${channel}.${what}`, payload) as Promise<A>;

addEventListener('DOMContentLoaded', () => {
  document.body.innerHTML = page;
  const element = <T extends HTMLElement>(id: string) => document.getElementById(id) as T;
  const field = element<HTMLInputElement>('path');
  const entries = element('entries');
  const question = element<HTMLDialogElement>('question');

  async function look(): Promise<void> {
    const text = field.value;
    const { entries: found, failure } = await ask<FolderLook>('look', text);
    // The user has typed on.
    if (field.value === text) entries.replaceChildren(...found.map(toRow), ...(failure ? [toLine(failure)] : []));
  }

  function toRow({ name, isFolder, path }: FolderEntry): HTMLElement {
    const row = document.createElement('button');
    row.type = 'button';
    row.toggleAttribute('data-folder', isFolder);
    const label = document.createElement('span');
    label.textContent = name;
    row.append(element<HTMLTemplateElement>(isFolder ? 'folder' : 'file').content.cloneNode(true), label);
    row.onclick = () => write(path);
    return row;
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
    if (answer !== 'exists') return;
    element('words').textContent = `“${text.split(/[/\\]/).at(-1)}” already exists. Do you want to replace it?`;
    question.returnValue = '';
    question.showModal();
  }

  field.oninput = () => void look();
  element('saving').onsubmit = (event) => {
    event.preventDefault();
    void save(false);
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
