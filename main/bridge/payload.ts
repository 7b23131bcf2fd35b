import * as v from 'valibot';

/**
 * What the payloads of several features have in common; each feature states its own with these and with `valibot`.
 * One invalid field makes the whole payload invalid. Fields that a schema doesn't name are left out.
 */

const MAX_SUBSCRIPTION_ID_LENGTH = 128;
/** The service counts pages and limits in 32 bits. */
export const MAX_PAGE_SIZE = 2 ** 32 - 1;

const nonNegativeInteger = v.pipe(v.number(), v.integer(), v.minValue(0));

export const nonEmptyString = v.pipe(v.string(), v.nonEmpty());
export const nonBlankString = v.pipe(
  v.string(),
  v.check((text) => text.trim() !== ''),
);
/** Digits only, also with zeros in front, and small enough to be a number. */
export const decimalId = v.pipe(
  v.string(),
  v.digits(),
  v.check((digits) => Number.isSafeInteger(Number(digits))),
);
export const optionalString = v.optional(v.string());
export const optionalNumber = v.optional(v.pipe(v.number(), v.finite()));
export const optionalBoundedNonNegativeInteger = (max: number) => v.optional(v.pipe(nonNegativeInteger, v.maxValue(max)));
/** Absent lists are empty. */
export const nonNegativeIntegerArray = v.optional(v.array(nonNegativeInteger), []);
export const stringArray = v.optional(v.array(v.string()), []);

/** The name that a page gives to a stream of its own. */
export const subscriptionId = v.pipe(nonEmptyString, v.maxLength(MAX_SUBSCRIPTION_ID_LENGTH));
