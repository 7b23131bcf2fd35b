import { expect, it } from 'vitest';
import { peopleNamedIn, personalDetails } from './personal-details.ts';

const isPersonal = (text: string) => personalDetails(peopleNamedIn(text))(text);

it.each([
  'Mr Hansen',
  'the offer from frau keller',
  'laura',
  'lauras new job',
  'Dr. Weber',
  'Jürgen Klopp',
  'josé',
  'aunt Beryl',
  'call Okonkwo',
  'lunch with Priyanka',
  'call mark',
  'marks birthday',
  'the flat at 12 Baker Street',
])('takes “%s” for personal', (text) => expect(isPersonal(text)).toBe(true));

it.each([
  'Lisbon',
  'the Contoso launch',
  'mark the essays',
  'olive oil',
  'pay the bill',
  'call the doctor',
  'miss the bus',
  'ask for help',
  'class notes',
  'the road works',
])('leaves “%s” as it is', (text) => expect(isPersonal(text)).toBe(false));
