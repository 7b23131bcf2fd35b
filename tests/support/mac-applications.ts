import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Puts an application into the folder that plays those of a Mac. Answers the path of a file that is there once it was opened. */
export function installMacApplication(folder: string, name: string, identifier: string): string {
  const opened = join(folder, 'opened');
  const contents = join(folder, name, 'Contents');
  mkdirSync(join(contents, 'MacOS'), { recursive: true });
  const property = (key: string, value: string) => `<key>${key}</key>\n<string>${value}</string>`;
  writeFileSync(join(contents, 'Info.plist'), property('CFBundleIdentifier', identifier) + property('CFBundleExecutable', 'run'));
  writeFileSync(join(contents, 'MacOS', 'run'), `#!/bin/sh\ntouch '${opened}'\n`);
  chmodSync(join(contents, 'MacOS', 'run'), 0o755);
  return opened;
}
