import { ERROR_INVALID_FIELD } from '../common/server/errors.ts';
import { ApiFailure } from './http.ts';

/** Reads the fields of a request body. What a client sent wrongly is refused, never guessed at. */

export type Body = Readonly<Record<string, unknown>>;

const CHECKS = {
  text: (value: unknown): value is string => typeof value === 'string',
  integer: (value: unknown): value is number => Number.isSafeInteger(value),
  boolean: (value: unknown): value is boolean => typeof value === 'boolean',
};

type Field<K extends keyof typeof CHECKS> = (typeof CHECKS)[K] extends (value: unknown) => value is infer T ? T : never;

/** The field, or undefined where it is absent or null. */
export function optionalField<K extends keyof typeof CHECKS>(body: Body, name: string, type: K): Field<K> | undefined {
  const value = body[name] ?? undefined;
  if (value !== undefined && !CHECKS[type](value)) throw new ApiFailure(ERROR_INVALID_FIELD, `"${name}" is no ${type}`);
  return value as Field<K> | undefined;
}

export function requiredText(body: Body, name: string): string {
  const text = optionalField(body, name, 'text')?.trim();
  if (!text) throw new ApiFailure(ERROR_INVALID_FIELD, `"${name}" is missing`);
  return text;
}
