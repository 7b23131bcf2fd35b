import { expect, it } from 'vitest';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { AuthState } from '../../common/services/auth.ts';
import { EditProfileError, EditProfileRequest, RefreshProfileError, type UserProfileSnapshot } from '../../common/services/user.ts';
import { ApiClient } from './api-client.ts';
import { Profile } from './profile.ts';
import type { Session } from './session.ts';

/** A profile service whose server is the given function; `signInAs` changes who is signed in. */
function open(server: (path: string, body: unknown) => unknown) {
  const changes = new Listeners<[AuthState]>(console.error);
  const session = { id: 'first', accessToken: async () => ({}), onChange: changes.add.bind(changes) };
  const api = new ApiClient({
    fetch: (async (url: string, { body }: RequestInit) => {
      const data = await server(new URL(url).pathname, body ? JSON.parse(String(body)) : undefined);
      return Response.json({ code: 0, message: '', data });
    }) as typeof fetch,
    clientInfo: () => ({}),
    onFailure: () => {},
  });
  api.setServer('http://api.test/');
  const profile = new Profile(session as unknown as Session, api);
  const snapshots: UserProfileSnapshot[] = [];
  profile.subscribe((snapshot) => snapshots.push(snapshot));
  const signInAs = (userId: number) => {
    session.id = `session of ${userId}`;
    changes.emit(AuthState.create({ userId }));
  };
  return { profile, snapshots, signInAs };
}

const consent = (enabled?: boolean, copyLanguage?: string) =>
  EditProfileRequest.create({ privacy: { contentReview: { enabled, copyLanguage } } });

it.each<[string, Partial<EditProfileRequest>, object]>([
  ['an empty name', { nickname: '' }, { nickname: '' }],
  [
    'a switch that is off',
    { listeningRecapNotificationsEnabled: false },
    { permissions: { listening_recap_notifications_enabled: false } },
  ],
  ['a withdrawn consent', consent(false), { privacy: { content_review: { enabled: false } } }],
  ['a consent with its language', consent(true, 'en'), { privacy: { content_review: { enabled: true, copy_language: 'en' } } }],
])('sends only what is set: %s', async (_, request, expected) => {
  const sent: unknown[] = [];
  const { profile } = open((path, body) => {
    sent.push([path, body]);
    return { id: 1 };
  });
  await profile.edit(EditProfileRequest.create(request));
  expect(sent).toEqual([['/user/edit', expected]]);
});

it.each([EditProfileRequest.create(), consent()])('refuses an edit that sets nothing', async (request) => {
  const { profile } = open(() => expect.fail('the server was asked'));
  expect((await profile.edit(request)).error).toBe(EditProfileError.EDIT_PROFILE_ERROR_INVALID_INPUT);
});

it('drops an answer that comes after a change of user', async () => {
  const { profile, snapshots, signInAs } = open(() => {
    signInAs(2);
    return { id: 1 };
  });
  expect(await profile.refresh()).toEqual({ error: RefreshProfileError.REFRESH_PROFILE_ERROR_SUPERSEDED, message: '' });
  signInAs(2);
  expect(snapshots).toEqual([{ fromServer: false }, { fromServer: false }]);
});

it.each([
  ['ECONNREFUSED', false],
  ['ECONNRESET', true],
])('tells after %s whether the edit may have been made', async (code, outcomeUnknown) => {
  const { profile } = open(() => {
    throw new TypeError('fetch failed', { cause: { code } });
  });
  expect(await profile.edit(consent(true))).toMatchObject({ error: EditProfileError.EDIT_PROFILE_ERROR_UNAVAILABLE, outcomeUnknown });
});
