import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { vi } from 'vitest';
import { ServiceContext } from '../../../service/context.ts';
import { features } from '../../../service/features.ts';
import { ask } from '../everyday/ask.ts';
import { meet, NOW } from '../everyday/load-world.ts';

/** Half a year of somebody's notes, to-dos and talks, and questions about them by people who would say it otherwise. */

interface Life {
  readonly notes: readonly { readonly at: string; readonly text: string }[];
  readonly todos: readonly { readonly content: string; readonly due?: string; readonly done: boolean }[];
  readonly talks: readonly {
    readonly title: string;
    readonly at: string;
    readonly names: readonly string[];
    readonly turns: readonly (readonly [speaker: number, text: string])[];
  }[];
}

export interface Question {
  readonly ask: string;
  /** The notes, to-dos or turns that answer it, word for word. */
  readonly found?: readonly string[];
  /** Of each list, one has to stand in the answer. */
  readonly says?: readonly (readonly string[])[];
  /** Nobody has told that. */
  readonly untold?: true;
}

const moment = (at: string) => `${at.replace(' ', 'T')}:00+01:00`;

async function loadLife(context: ServiceContext, account: number, { notes, todos, talks }: Life): Promise<void> {
  for (const feature of Object.values(features)) feature(context);
  for (const { content, due, done } of todos) {
    const { id_str } = context.todos.create(account, { content, deadline_at: due ? Date.parse(`${due}T18:00:00+01:00`) / 1000 : null });
    if (done) context.todos.update(account, id_str, { completed: 1 });
  }
  const chat = context.chats.create(account, { type: 'main_chat', title: 'Notes', isListed: true });
  for (const { at, text } of notes) {
    vi.setSystemTime(moment(at));
    context.chats.messages.add(chat, { role: 'user', text }, true);
  }
  for (const { title, at, names, turns } of talks) {
    const others = Object.fromEntries(names.slice(1).map((name, place) => [place + 2, name]));
    const lines = turns.map(([speaker, text]) => ({ speaker: speaker + 1, text }));
    await meet(context, account, { title, startedAt: moment(at), lines }, others);
  }
  vi.setSystemTime(NOW);
}

/** So is introduced what holds the words of the question. */
const SURE = /here['’]s what I found/i;

export interface Asked {
  readonly ask: string;
  readonly answer: string;
  /** The first thing that the answer tells is right; of what nobody has told, it doesn't claim to know anything. */
  readonly isRight: boolean;
  /** It stands anywhere in the answer. */
  readonly isThere: boolean;
}

/** What is told first, without what introduces it. */
const firstOf = (answer: string) => answer.split(/\n+/).filter((line) => /^\s*(?:>|-|\d+\.|\*)/.test(line))[0] ?? answer;

export async function askAboutLife(questions: readonly Question[]): Promise<Asked[]> {
  vi.useFakeTimers({ toFake: ['Date'] });
  const directory = mkdtempSync(join(tmpdir(), 'zelu-life-'));
  const context = new ServiceContext({ directory, secret: '', origin: '' });
  try {
    const { account } = context.identity.accounts.enter({ email: 'gwen@example.com' }, 'email');
    await loadLife(context, account, JSON.parse(readFileSync(join(import.meta.dirname, 'world.json'), 'utf8')));
    const answers: Asked[] = [];
    for (const { ask: text, says = [], untold } of questions) {
      const chat = context.chats.create(account, { type: 'main_chat', title: 'New chat' });
      context.store.exec('SAVEPOINT question');
      const { answer } = await ask(context, chat, text);
      context.store.exec('ROLLBACK TO question; RELEASE question');
      const tells = (part: string) => says.every((words) => words.some((word) => part.toLowerCase().includes(word)));
      const isRight = untold ? !SURE.test(answer) : tells(firstOf(answer));
      answers.push({ ask: text, answer, isRight, isThere: untold ? isRight : tells(answer) });
    }
    return answers;
  } finally {
    vi.useRealTimers();
    context.close();
    rmSync(directory, { recursive: true });
  }
}
