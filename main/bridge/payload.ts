/** Checks of what pages send, field by field. A request with one invalid field is invalid as a whole. */

/** Thrown for a payload that can't be used. */
export class InvalidPayload extends Error {
  constructor() {
    super('InvalidPayload');
  }
}

const MAX_SUBSCRIPTION_ID_LENGTH = 128;
/** The service counts pages and limits in 32 bits. */
export const MAX_PAGE_SIZE = 2 ** 32 - 1;

type Predicate<T> = (value: unknown) => value is T;

/** Lists pass as well. */
export const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> => typeof value === 'object' && value !== null;
const isString = (value: unknown): value is string => typeof value === 'string';
export const isNonEmptyString = (value: unknown): value is string => isString(value) && value !== '';
const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);
const isIntegerUpTo =
  (max: number) =>
  (value: unknown): value is number =>
    Number.isInteger(value) && (value as number) >= 0 && (value as number) <= max;
/** Digits only, also with zeros in front, and small enough to be a number. */
export const isDecimalId = (value: unknown): value is string =>
  isString(value) && /^[0-9]+$/.test(value) && Number.isSafeInteger(Number(value));
const isListOf =
  <T>(predicate: Predicate<T>) =>
  (value: unknown): value is T[] =>
    Array.isArray(value) && value.every(predicate);

/** The value itself, once the predicate accepts it. */
export function valid<T>(predicate: Predicate<T>, value: unknown): T {
  if (!predicate(value)) throw new InvalidPayload();
  return value;
}

const optional =
  <T>(predicate: Predicate<T>) =>
  (value: unknown): T | undefined =>
    value === undefined ? undefined : valid(predicate, value);

export const optionalString = optional(isString);
export const optionalNumber = optional(isFiniteNumber);
export const optionalBoundedNonNegativeInteger = (max: number) => optional(isIntegerUpTo(max));
/** Absent lists are empty. */
export const nonNegativeIntegerArray = (value: unknown = []): number[] => [...valid(isListOf(isIntegerUpTo(Number.MAX_VALUE)), value)];
export const stringArray = (value: unknown = []): string[] => [...valid(isListOf(isString), value)];

/** The name that a page gives to a stream of its own. */
export function toSubscriptionId(value: unknown): string {
  const subscriptionId = valid(isNonEmptyString, value);
  if (subscriptionId.length > MAX_SUBSCRIPTION_ID_LENGTH) throw new InvalidPayload();
  return subscriptionId;
}
