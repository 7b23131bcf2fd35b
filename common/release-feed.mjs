/**
 * What feeds tell of releases. Plain JavaScript, because releases are made with it before anything is built.
 *
 * @typedef {object} SignedRelease What a feed publishes beside the package.
 * @property {string} information The text of a `ReleaseInformation`, exactly as it was signed.
 * @property {string} signature Ed25519, in Base64.
 *
 * @typedef {object} ReleaseInformation
 * @property {string} version
 * @property {number} compatibilityEpoch
 * @property {string} [minimumRequiredVersion] Every older version must take this release.
 * @property {string} path Where the package lies, seen from the feed.
 * @property {number} size The package's, in bytes.
 * @property {string} sha512 The package's, in hexadecimal digits.
 * @property {string} contents The digest of the files in it.
 * @property {string} time When it was made.
 */

/** Which data formats a version reads: all releases with the same number are compatible. */
export const COMPATIBILITY_EPOCH = 1;

/** The versions that can be released, such as "2.1.0" and "2.1.0-nightly.20260131.2". */
export const UPDATE_VERSION_PATTERN = /^(0|[1-9]\d*)\.(0|[1-9]\d*)\.(0|[1-9]\d*)(-nightly\.\d{8}(\.[1-9]\d*)?)?$/;
