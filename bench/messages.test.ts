import { it } from 'vitest';
import { double, message, optional, plain, repeated, string } from '../common/messages.ts';
import { SetClientInfoRequest } from '../common/services/core.ts';
import { report } from './support.ts';

const Entry = message('Entry', {
  id: plain(1, string),
  info: optional(2, SetClientInfoRequest),
  tags: repeated(3, string),
  score: plain(4, double),
});

it('decodes messages', () => {
  const bytes = Entry.encode(
    Entry.create({
      id: 'entry-1',
      info: SetClientInfoRequest.create({ deviceId: 'device', language: 'en' }),
      tags: ['a', 'b'],
      score: 0.5,
    }),
  ).finish();
  const count = 1_000_000;
  for (let warm = 0; warm < count / 10; warm++) Entry.decode(bytes);
  const start = performance.now();
  for (let each = 0; each < count; each++) Entry.decode(bytes);
  report({ name: 'messages decoded', value: (count * 1000) / (performance.now() - start), unit: '/s', least: 300_000 });
});
