/**
 * The environment variables that Zelu has of its own: whoever reads one takes it from here. This file is plain
 * JavaScript, because the launcher needs it before anything is built. A switch is on only when its value is exactly "1".
 *
 * @typedef {object} Environment
 *
 * @property {string} [ZELU_CHROMIUM] The program that shows the windows. Without it, the launcher looks for one.
 * @property {string} [ZELU_BROWSER] The program that opens the makers' web sites, which the local service plays. Without it, Chromium does.
 * @property {string} [ZELU_LAUNCH_INACTIVE] Switch: the main window comes up without taking the focus.
 * @property {string} [ZELU_UPDATE_FEED_URL] Where updates come from, in place of the address in the package.
 *
 * @property {string} [ZELU_API_BASE_URL] The API server. With it and the agent server, the launcher starts no local service.
 * @property {string} [ZELU_AGENT_API_BASE_URL] The agent server; usually the API server.
 * @property {string} [ZELU_ASR_BASE_URL] The server for speech; usually the API server.
 * @property {string} [ZELU_WEB_BASE_URL] The web site whose pages Zelu shows in itself, and to which shared links lead.
 *
 * @property {string} [ZELU_BUILT_IN_SERVERS] The servers that "production" and "beta" stand for, as JSON. The launcher sets it to its local services.
 * @property {string} [ZELU_SERVICE_DATA] The folder in which the local service keeps its data.
 * @property {string} [ZELU_SERVICE_SECRET] Opens the local service. The launcher makes a new one at each start.
 * @property {string} [ZELU_SERVICE_ORIGIN] The origin whose pages may ask the local service without the secret. The launcher sets it.
 * @property {string} [ZELU_RECOGNISER] The folder that holds the recogniser's model. Without it, the one of its package serves.
 * @property {string} [ZELU_MODEL] The language model that writes for Zelu, by the name that its server knows. Without it, Zelu does without one.
 * @property {string} [ZELU_MODEL_URL] The address of that server, where it isn't the usual one of this computer.
 * @property {string} [ZELU_MODEL_KEY] Opens that server. Only the local service gets it.
 * @property {string} [ZELU_CALENDARS] The folder with the calendar files of this device, for a system that has calendars of its own.
 * @property {string} [ZELU_INSTANCE_SOCKET] Where the application hears that it was started again. The launcher sets it.
 *
 * @property {string} [ZELU_PUSH_GOOGLE_APP_ID] The push-messaging project, which whoever distributes Zelu sets: its application,
 * @property {string} [ZELU_PUSH_GCM_SENDER_ID] its sender,
 * @property {string} [ZELU_PUSH_API_KEY] its key,
 * @property {string} [ZELU_PUSH_PROJECT_ID] and its name.
 *
 * @property {string} [ZELU_DEV_PAGE] The path of one more window, such as "/?floating=1".
 * @property {string} [ZELU_DEV_REMOTE_DEBUG_PORT] The port for developer tools in a development run: 9222, or "off" for none.
 * @property {string} [ZELU_DEV_PLATFORM] The system to behave for: "darwin", "win32" or "linux".
 * @property {string} [ZELU_DEV_GRAPHICS_CARD] Switch: the pages take this computer for one with a graphics card.
 * @property {string} [ZELU_DEV_ARCHITECTURE] The processor to behave for, such as "arm64".
 * @property {string} [ZELU_DEV_SYSTEM_VERSION] The version of the system to behave for.
 * @property {string} [ZELU_DEV_APPLICATIONS] The folder that plays the applications of a Mac; `platform/desktop/mac-applications.ts` says what is in it.
 * @property {string} [ZELU_DEV_SHOW_REPORTS] Switch: the log shows what the main process reports of its use and its failures.
 * @property {string} [ZELU_FORCE_PRODUCTION_CSP] Switch: a development run gets the content security policy of the product.
 *
 * @property {string} [ZELU_SMOKE_DISABLE_SINGLE_INSTANCE_LOCK] Switch: Zelu starts although it is running already.
 * @property {string} [ZELU_E2E_VERIFY] Switch: the same.
 * @property {string} [ZELU_TEST_CHROMIUM] The Chromium that tests and drawing scripts start.
 * @property {string} [ZELU_BENCH_ROWS] The file to which measurements add their rows.
 */

/** @type {Readonly<Environment>} */
export const environment = process.env;
