import { useState } from 'react';
import type { LoginStep } from './login-phase.ts';

export interface EntryScreen {
  readonly key: number;
  readonly page: LoginStep;
}

export interface EntryNavigation {
  readonly entries: readonly EntryScreen[];
  readonly currentKey: number;
  readonly transition: 'none' | 'push' | 'pop';
  readonly nextKey: number;
}

const FIRST_STACKS: Readonly<Record<LoginStep, readonly LoginStep[]>> = {
  landing: ['landing'],
  email: ['landing', 'email'],
  code: ['landing', 'email', 'code'],
  provider: ['landing', 'provider'],
};

export function firstNavigation(page: LoginStep): EntryNavigation {
  const entries = FIRST_STACKS[page].map((entry, key) => ({ key, page: entry }));
  return { entries, currentKey: entries.length - 1, transition: 'none', nextKey: entries.length };
}

/** Goes back to a screen that is in the stack already, and pushes any other. */
export function navigateTo(navigation: EntryNavigation, page: LoginStep): EntryNavigation {
  const { entries, currentKey, nextKey } = navigation;
  if (entries.find(({ key }) => key === currentKey)?.page === page) return navigation;
  const earlier = entries.findIndex((entry) => entry.page === page);
  const found = entries[earlier];
  if (found) return { entries: entries.slice(0, earlier + 1), currentKey: found.key, transition: 'pop', nextKey };
  return { entries: [...entries, { key: nextKey, page }], currentKey: nextKey, transition: 'push', nextKey: nextKey + 1 };
}

/** The stack of sign-in screens that leads to the given one. */
export function useEntryNavigation(page: LoginStep): EntryNavigation {
  const [stored, setStored] = useState(() => firstNavigation(page));
  const navigation = navigateTo(stored, page);
  if (navigation !== stored) setStored(navigation);
  return navigation;
}
