import {
  boolean as aBoolean,
  nonEmpty,
  nullish,
  number,
  object,
  optional,
  pipe,
  safeInteger,
  string,
  transform,
  trim,
  unknown,
} from 'valibot';

/**
 * What the fields of a request body may be. A route names them in one `object({ … })`, which gives check and type.
 * What a client sent wrongly is refused, never guessed at; "%s" stands for the field's name in the refusal.
 */

export const text = string('"%s" is no text');
export const integer = pipe(number('"%s" is no integer'), safeInteger('"%s" is no integer'));
export const boolean = aBoolean('"%s" is no boolean');

/** A text without the space around it, of which something must be left. */
export const requiredText = pipe(nullish(text, ''), trim(), nonEmpty('"%s" is missing'));

/** Absent and null are the same: undefined. */
export const optionalText = nullish(text, () => undefined);
export const optionalInteger = nullish(integer, () => undefined);
export const optionalBoolean = nullish(boolean, () => undefined);

/** A record within the body. Anything else in its place counts as absent; null is a value of its own. */
export const optionalRecord = <const E extends Parameters<typeof object>[0]>(entries: E) =>
  pipe(
    optional(unknown()),
    transform((value) => (typeof value === 'object' ? value : undefined)),
    nullish(object(entries)),
  );
