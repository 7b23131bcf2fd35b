import type { Everyday } from './everyday.ts';
import { SENTENCES as EIGHTH } from './sentences/eighth.ts';
import { SENTENCES as ELEVENTH } from './sentences/eleventh.ts';
import { SENTENCES as FIFTH } from './sentences/fifth.ts';
import { SENTENCES as FIRST } from './sentences/first.ts';
import { SENTENCES as FOURTH } from './sentences/fourth.ts';
import { SENTENCES as NINTH } from './sentences/ninth.ts';
import { SENTENCES as SECOND } from './sentences/second.ts';
import { SENTENCES as SEVENTH } from './sentences/seventh.ts';
import { SENTENCES as SIXTH } from './sentences/sixth.ts';
import { SENTENCES as TENTH } from './sentences/tenth.ts';
import { SENTENCES as THIRD } from './sentences/third.ts';
import { SENTENCES as TWELFTH } from './sentences/twelfth.ts';

/** Most files are by people who knew neither the assistant's code nor each other's sentences. */
export const ALL_SENTENCES: readonly Everyday[] = [
  FIRST,
  SECOND,
  THIRD,
  FOURTH,
  FIFTH,
  SIXTH,
  SEVENTH,
  EIGHTH,
  NINTH,
  TENTH,
  ELEVENTH,
  TWELFTH,
].flat();
