// @vitest-environment jsdom
import type { ReactNode } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, it } from 'vitest';
import { ownLabelId } from '../../common/speakers.ts';
import { AuthStateProvider, signedOutAuthState } from '../server/auth-state.tsx';
import { TranscriptSpeakerAvatar } from '../transcript/transcript-speaker.tsx';
import { Avatar } from '../ui/avatars/avatar.tsx';
import { ownIdentity } from '../ui/avatars/identity.ts';
import { PersonDocumentAvatar } from './documents/person-avatar.tsx';
import { MatchAvatar } from './match-avatar.tsx';
import { FaceCluster } from './merge/merge-entry.tsx';
import { assignTargetMatchId } from './speaker-targets.ts';

const user = { id: 17, nickname: 'Mara', email: 'mara@example.com', avatar: null };
const ana = { id: '17', name: 'Ana' };

const colorOf = (place: ReactNode) => {
  const initialAuthState = { ...signedOutAuthState, userinfo: user as never };
  const markup = renderToStaticMarkup(<AuthStateProvider initialAuthState={initialAuthState}>{place}</AuthStateProvider>);
  return /--zelu-avatar-fill:([^;]+)/.exec(markup)?.[1];
};

it('shows somebody in one colour among people and in transcripts', () => {
  const colors = [
    <TranscriptSpeakerAvatar key={0} speakerIndex={2} speakerLabelId={ana.id} speakerLabel={ana.name} />,
    <PersonDocumentAvatar key={1} size={20} person={{ ...ana, unseen: false }} />,
    <FaceCluster key={2} scale={1} faces={[ana]} />,
    <MatchAvatar key={3} size={20} match={{ id: assignTargetMatchId({ kind: 'label', labelId: ana.id }), displayName: ana.name }} />,
  ].map(colorOf);
  expect(new Set(colors).size).toBe(1);
  expect(colors[0]).toContain('color-mix');
});

it('shows the user in the colour of their account, whether or not they were named as a speaker', () => {
  const speaker = { speakerIndex: 1, speakerLabel: user.nickname };
  const colors = [
    <Avatar key={0} seedKey={ownIdentity(user.id)} />,
    <TranscriptSpeakerAvatar key={1} {...speaker} isUser />,
    <TranscriptSpeakerAvatar key={2} {...speaker} speakerLabelId={ownLabelId(user.id)} />,
    <MatchAvatar key={3} size={20} match={{ id: assignTargetMatchId({ kind: 'self' }), displayName: user.nickname }} />,
  ].map(colorOf);
  expect(new Set(colors).size).toBe(1);
});
