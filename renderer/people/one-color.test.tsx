import { renderToStaticMarkup } from 'react-dom/server';
import { expect, it } from 'vitest';
import { TranscriptSpeakerAvatar } from '../transcript/transcript-speaker.tsx';
import { PersonDocumentAvatar } from './documents/person-avatar.tsx';
import { FaceCluster } from './merge/merge-entry.tsx';

it('shows somebody in one colour among people and in transcripts', () => {
  const ana = { id: '17', name: 'Ana' };
  const places = [
    <TranscriptSpeakerAvatar key={0} speakerIndex={2} speakerLabelId={ana.id} speakerLabel={ana.name} />,
    <PersonDocumentAvatar key={1} size={20} person={{ ...ana, unseen: false }} />,
    <FaceCluster key={2} scale={1} faces={[ana]} />,
  ];
  const colors = places.map((place) => /--zelu-avatar-fill:([^;]+)/.exec(renderToStaticMarkup(place))?.[1]);
  expect(new Set(colors).size).toBe(1);
  expect(colors[0]).toContain('color-mix');
});
