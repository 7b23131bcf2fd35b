import { createRequire } from 'node:module';

/**
 * Playwright and Chromium would compress all that they tell each other, although both are on this computer.
 * That took 6 % of all processor time. Playwright takes its sockets from here when it is first asked for.
 */
const require = createRequire(import.meta.url);
const name = 'playwright-core/lib/utilsBundle';
const bundle = require(name);
const module = require.cache[require.resolve(name)] as NodeJS.Module;

class PlainSocket extends bundle.ws {
  constructor(address: string, protocols: string[], options: object) {
    super(address, protocols, { ...options, perMessageDeflate: false });
  }
}
module.exports = Object.create(bundle, { ws: { value: PlainSocket } });
