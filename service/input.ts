import * as v from 'valibot';

/**
 * What the fields of a request body may be. A route names them in one `object({ … })`, which gives check and type.
 * What a client sent wrongly is refused, never guessed at; "%s" stands for the field's name in the refusal.
 */

export const text = v.string('"%s" is no text');
export const integer = v.pipe(v.number('"%s" is no integer'), v.safeInteger('"%s" is no integer'));
export const boolean = v.boolean('"%s" is no boolean');

/** A text without the space around it, of which something must be left. */
export const requiredText = v.pipe(v.nullish(text, ''), v.trim(), v.nonEmpty('"%s" is missing'));

/** A file of a form. */
export const file = v.file('"%s" is no file');

/** Absent and null are the same: undefined. */
export const optionalText = v.nullish(text, () => undefined);
export const optionalInteger = v.nullish(integer, () => undefined);
/** A time in seconds that a calendar has a day for. */
const END_OF_YEAR_9999 = 253_402_300_799;
export const optionalMoment = v.nullish(
  v.pipe(integer, v.minValue(0, '"%s" is no time'), v.maxValue(END_OF_YEAR_9999, '"%s" is no time')),
  () => undefined,
);
export const optionalBoolean = v.nullish(boolean, () => undefined);

/** How requests name a session: by its id or by its chat. */
export const sessionName = { listening_id: v.nullish(v.union([text, integer]), () => undefined), chat_id: optionalInteger };

/** A record within the body. Anything else in its place counts as absent; null is a value of its own. */
export const optionalRecord = <const E extends Parameters<typeof v.object>[0]>(entries: E) =>
  v.pipe(
    v.optional(v.unknown()),
    v.transform((value) => (typeof value === 'object' ? value : undefined)),
    v.nullish(v.object(entries)),
  );
