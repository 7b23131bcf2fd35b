import type { Protocol } from 'devtools-protocol';
import { expect, it } from 'vitest';
import { describeValue } from './console-value.ts';

type Value = Protocol.Runtime.RemoteObject;
const property = (name: string, type: string, value?: string) => ({ name, type, value }) as Protocol.Runtime.PropertyPreview;
/** As DevTools describes a record. */
const record = (description: string, properties: Protocol.Runtime.PropertyPreview[], more: object = {}): Value => ({
  type: 'object',
  description,
  preview: { type: 'object', description, overflow: false, properties, ...more },
});

it.each<[Value, string]>([
  [{ type: 'string', value: 'two\nlines' }, 'two\nlines'],
  [{ type: 'undefined' }, 'undefined'],
  [{ type: 'object', subtype: 'null', value: null }, 'null'],
  [{ type: 'bigint', unserializableValue: '5n', description: '5n' }, '5n'],
  [{ type: 'function', description: '() => { a long body }' }, '[function]'],
  [record('Object', []), '{}'],
  [
    record('Object', [property('a', 'number', '1'), property('b', 'string', 'x"'), property('f', 'function', '')], { overflow: true }),
    '{a: 1, b: "x\\"", f: [function], …}',
  ],
  [record('Array(1)', [property('0', 'object', 'Object')], { subtype: 'array' }), '[Object]'],
  [record('Meeting', [property('id', 'number', '7')]), 'Meeting {id: 7}'],
  [record('body', [property('text', 'string', '')], { subtype: 'node' }), 'body'],
  [
    record(
      'Error: no\n    at here',
      [property('code', 'number', '3'), property('stack', 'string', ''), property('message', 'string', 'no')],
      {
        subtype: 'error',
      },
    ),
    'Error: no\n    at here {code: 3}',
  ],
])('shows %o as a person reads it', (value, text) => {
  expect(describeValue(value)).toBe(text);
});
