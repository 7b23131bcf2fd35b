/*
 * Plays spoken sentences into a capture host and checks what the service recognises and keeps of
 * them. `listen` connects a client, collects drafts, final words and statistics as they arrive,
 * and starts the listening; `said` and `transcript` ask the service for what it has stored. The
 * tests then mute a source, kill the service or its recogniser, or start without one, and expect
 * the speech to be there in the end, once and in order.
 */
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { ListeningIssueCode, ListeningStatisticsEvent, StartListeningRequest } from '../../../common/services/listening.ts';
import { initializeCaptureHost } from '../../../main/native/capture.ts';
import { buildDirectory } from '../../../scripts/build.mjs';
import type { Speech } from '../../../service/listening/transcripts.ts';
import { signIn, startClient } from '../../support/account.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { prepareSound } from '../../support/sound.ts';
import { recognisersOf, silence, speak } from '../../support/speech.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys({ withDesktop: false, withService: true, keepSound: true });
const sound = prepareSound();

/** Listens, and follows what is recognised. */
async function listen() {
  const { runtime, client, shutdown } = await startClient(journey.service, journey.home.userData);
  journey.endsWith(shutdown);
  const drafts: string[] = [];
  const finals: string[] = [];
  // The two arrays are filled in place, so a test may take them out of the object. `statistics` is
  // replaced with each message and has to be read from the listener itself.
  const listener = { client, shutdown, drafts, finals, statistics: ListeningStatisticsEvent.create(), host: openHost(runtime) };
  // Both subscriptions come before the start, so that no early message is missed.
  client.listening.subscribeStatistics({}, (event) => {
    if (event.type === 'message') listener.statistics = event.value;
  });
  client.listening.subscribeTranscript({}, (event) => {
    if (event.type !== 'message') return;
    // Empty drafts are recorded too: the last one tells that nothing is pending any more.
    drafts.push(event.value.partialTail);
    finals.push(...event.value.finalTokens.map(({ text }) => text));
  });
  await signIn(client, journey.service);
  await client.listening.start(StartListeningRequest.create());
  return listener;
}

const openHost = (runtime: Parameters<typeof initializeCaptureHost>[0]) =>
  initializeCaptureHost(
    runtime,
    join(buildDirectory, 'capture-helper'),
    { microphone: true, systemAudio: true, inputDeviceUid: null, voiceProcessing: false },
    () => {},
  );

/**
 * Asks for the first listening of the first account, so a test can follow only one listening this
 * way.
 */
const transcript = () => journey.service.control<Speech[]>('transcript', { account: 1, listening: 1 });

/** The speech that has this word. */
async function said(word: string): Promise<Speech> {
  // Case matters here: the stored words are in lower case, so "friday" is found where the final
  // text shown to the client has "Friday".
  const find = async () => (await transcript()).find(({ words }) => words.includes(word));
  const understood = async () => (await transcript()).map(({ words }) => words).join(', ');
  // Recognition gets up to a minute. If the word doesn't come, the error also lists what was
  // understood instead, which is asked for only then.
  return until(find, `the word "${word}"`, 60_000).catch(async ({ message }) => {
    throw new Error(`${message} among: ${await understood()}`);
  });
}

it('drafts what microphone and computer say, and keeps it with its time and source', async () => {
  const { drafts, finals, host, client } = await listen();
  await sound.server.say('microphone', 'The meeting is on Friday morning');
  const first = await said('friday');
  expect(first).toMatchObject({ source: 'microphone' });
  expect(first.endMs - first.startMs).toBeGreaterThan(1000);
  await until(() => finals.some((words) => words.includes('Friday')), 'the final words');
  // More than one distinct draft shows that the text grew while it was spoken.
  expect(new Set(drafts).size).toBeGreaterThan(1);
  expect(drafts.at(-1)).toBe('');

  host.setMute({ microphone: true, systemAudio: false });
  // Spoken into the muted microphone. The count of two at the end shows that nothing of it was
  // kept.
  await sound.server.say('microphone', 'Nobody hears the green elephant');
  await sound.server.say('systemAudio', 'We will send the report on Tuesday');
  const second = await said('tuesday');
  expect(second).toMatchObject({ source: 'systemAudio' });
  // The muted sentence still takes up time: if the first speech ends at 3000 ms, the second has to
  // begin after 4000.
  expect(second.startMs).toBeGreaterThan(first.endMs + 1000);
  await client.listening.stop({});
  expect(await transcript()).toHaveLength(2);
});

it('finds in its place what was said while the service was gone', async () => {
  const { finals, client } = await listen();
  // Not awaited, so that the sentence goes on while the service is killed. It is awaited further
  // down.
  const speech = sound.server.say('microphone', 'The meeting is on Friday morning. And we will send the report on Tuesday');
  // Some sound has to have reached the service first, or the kill would come before the recording
  // had begun.
  await until(
    async () => (await journey.service.control<unknown[]>('recording', { account: 1, listening: 1 })).length > 4,
    'the first sound',
  );
  await journey.service.kill();
  await speech;
  // Without a pause, it would belong to the same speech.
  await sound.server.playAll({ microphone: Buffer.concat([silence(2000), speak('The meeting is on Monday evening')]) });
  await journey.restartService();
  const [first, second, third] = [await said('friday'), await said('tuesday'), await said('evening')];
  // Equal starts are allowed, as both sentences may have become one speech. The third follows a
  // pause and has to begin after the second ends.
  expect(second.startMs).toBeGreaterThanOrEqual(first.startMs);
  expect(third.startMs).toBeGreaterThan(second.endMs);
  const words = (await transcript()).map(({ words }) => words).join(' ');
  // Finds repeats as well as gaps: sound recognised twice would add a word to this list.
  expect(words.match(/friday|tuesday|evening/g)).toEqual(['friday', 'tuesday', 'evening']);
  await client.listening.stop({});
  expect(finals.at(-1)).toContain('evening');
});

it('keeps a sentence in whose middle the recogniser dies', async () => {
  const { drafts } = await listen();
  const speech = sound.server.say('microphone', 'The meeting is on Friday morning');
  // Only when a draft has its first words is the recogniser in the middle of the sentence.
  await until(() => drafts.some((draft) => draft.includes('meeting')), 'the first words');
  for (const recogniser of recognisersOf(journey.service.pid)) process.kill(recogniser, 'SIGKILL');
  await speech;
  await said('friday');
  // The sentence must be neither doubled nor split by the change of recogniser.
  expect(await transcript()).toHaveLength(1);
});

it('records without a recogniser, says so, and makes up for it when there is one', async () => {
  // A directory can't be run as a program, so there is no recogniser to start. The service is
  // restarted afterwards because a process gets its environment when it starts.
  process.env.ZELU_RECOGNISER = journey.home.directory;
  try {
    await journey.service.stop();
    await journey.restartService();
    const listener = await listen();
    const { LISTENING_ISSUE_CODE_RECOGNIZER_UNAVAILABLE: UNAVAILABLE } = ListeningIssueCode;
    await until(() => listener.statistics.issueCode === UNAVAILABLE, 'the reason');
    await sound.server.say('microphone', 'The meeting is on Friday morning');
    await listener.client.listening.stop({});
    expect(await transcript()).toEqual([]);
  } finally {
    // The variable belongs to the test process and would otherwise reach services started later.
    delete process.env.ZELU_RECOGNISER;
  }
  await journey.service.stop();
  await journey.restartService();
  // Nothing is said again: the words have to come from what was recorded before the listening
  // stopped.
  await said('friday');
});
