import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { CaptureChannel } from '../../../common/capture.ts';
import { ListeningError, StartListeningRequest } from '../../../common/services/listening.ts';
import { initializeCaptureHost } from '../../../main/native/capture.ts';
import { buildDirectory } from '../../../scripts/build.mjs';
import type { Speech } from '../../../service/listening/transcripts.ts';
import { signIn, startClient } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { prepareSound } from '../../support/sound.ts';
import { callOf } from '../../support/speech.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys({ withDesktop: false, withService: true });
const sound = prepareSound();

/** Who says what, each sentence with a word that no other one has. */
const CONVERSATION: readonly (readonly [CaptureChannel, string, string])[] = [
  ['microphone', 'friday', 'The meeting is on Friday'],
  ['systemAudio', 'tuesday', 'We will send the report on Tuesday'],
  ['microphone', 'company', 'She will write the letter to the company'],
  ['systemAudio', 'river', 'The hotel is close to the river'],
  ['microphone', 'morning', 'Please call me on Monday morning'],
  ['systemAudio', 'money', 'How much money is left for the rest of the year'],
  ['systemAudio', 'flight', 'The flight leaves at seven'],
  ['microphone', 'developer', 'I will call the new developer'],
  ['systemAudio', 'candidate', 'The team liked the first candidate'],
  ['microphone', 'breakfast', 'The room has breakfast'],
  ['systemAudio', 'picture', 'They have seen the picture of the house'],
  ['microphone', 'bank', 'I will send the numbers to the bank'],
  ['systemAudio', 'salary', 'The salary is fine'],
  ['microphone', 'contract', 'Can you write the contract'],
  ['systemAudio', 'passport', 'Please bring your passport'],
];

const turnsOf = (sides: readonly CaptureChannel[]) => sides.filter((side, place) => side !== sides[place - 1]);

it.each([
  ['', () => {}],
  [', nor wears a headset', () => sound.server.addEcho()],
])('knows who has said what in a call where nobody pauses%s', async (_, prepare) => {
  prepare();
  const { runtime, client, shutdown } = await startClient(journey.service, journey.home.userData);
  journey.endsWith(shutdown);
  const preferences = { microphone: true, systemAudio: true, inputDeviceUid: null, voiceProcessing: false };
  let hasBoth = false;
  initializeCaptureHost(runtime, join(buildDirectory, 'capture-helper'), preferences, ({ kind }) => {
    hasBoth ||= kind === 'systemAudioPcmReady';
  });
  client.listening.subscribeState({}, () => {});
  await signIn(client, journey.service);
  expect(await client.listening.start(StartListeningRequest.create())).toMatchObject({ error: ListeningError.LISTENING_ERROR_OK });

  // Until somebody hears it, the sound server lets whole seconds pass between the two.
  await until(() => hasBoth, 'both sides of the call');

  await sound.server.playAll(callOf(CONVERSATION.map(([side, , words]) => [side, words])));
  await client.listening.stop({});

  const transcript = () => journey.service.control<Speech[]>('transcript', { account: 1, listening: 1 });
  const [, last] = CONVERSATION.at(-1) ?? [];
  await until(async () => (await transcript()).at(-1)?.words.includes(String(last)), 'the last sentence', 60_000).catch(() => {});
  const said = await transcript();
  const heard = CONVERSATION.flatMap(([side, word]) => {
    const source = said.find(({ words }) => words.split(' ').includes(word))?.source;
    return source ? [{ word, side, source }] : [];
  });
  // The recogniser mishears a word now and then.
  expect(heard.length).toBeGreaterThan(CONVERSATION.length * 0.7);
  expect(heard.filter(({ side, source }) => side !== source)).toEqual([]);
  expect(turnsOf(said.map(({ source }) => source))).toEqual(turnsOf(CONVERSATION.map(([side]) => side)));
});
