/** What the build stamps into the code. */
declare const BUILD_VERSION: string;
declare const BUILD_COMMIT: string;
declare const BUILD_STATUS: 'clean' | 'dirty' | 'unknown';
declare const BUILD_TIME: string;
