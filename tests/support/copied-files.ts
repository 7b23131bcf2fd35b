/// <reference path="../../platform/desktop/x11/package.d.ts" />
import { pathToFileURL } from 'node:url';
import x11, { type XClient, type XEvent } from 'x11';
import type { TestDesktop } from './desktop.ts';

interface Owner {
  readonly atoms: Readonly<Record<string, number>>;
  GetSelectionOwner(selection: number, callback: (failure: unknown, owner: number) => void): void;
  SetSelectionOwner(owner: number, selection: number, time: number): void;
  SendEvent(destination: number, propagate: 0, mask: 0, event: object): void;
}

interface CopiedFiles {
  /** Copies them once more: a page that was busy with its own copy may still take that for the newest. */
  copyAgain(): void;
  /** Whether the screen has them for the newest copy. */
  areNewest(): Promise<boolean>;
  end(): void;
}

/** Copies files as the system's file manager does, for as long as the journey lasts. */
export async function copyFiles({ display }: TestDesktop, paths: readonly string[]): Promise<CopiedFiles> {
  const { client, screen } = await new Promise<{ client: XClient & Owner; screen: readonly { root: number }[] }>((resolve, reject) =>
    x11.createClient({ display }, (failure, found) => (failure ? reject(failure) : resolve(found as never))),
  );
  const atom = (name: string) => new Promise<number>((resolve) => client.InternAtom(false, name, (_, value) => resolve(value)));
  const [clipboard = 0, targets = 0, list = 0, text = 0] = await Promise.all(
    ['CLIPBOARD', 'TARGETS', 'text/uri-list', 'UTF8_STRING'].map(atom),
  );
  const window = client.AllocID();
  client.CreateWindow(window, screen[0]?.root ?? 0, 0, 0, 1, 1);
  const contents = new Map([
    [list, paths.map((path) => `${pathToFileURL(path)}\r\n`).join('')],
    [text, paths.join('\n')],
  ]);
  client.on('event', (event: XEvent & { readonly target?: number; readonly selection?: number; readonly time?: number }) => {
    if (event.name !== 'SelectionRequest') return;
    const { requestor = 0, target = 0, selection, time, property = 0 } = event;
    const content = contents.get(target);
    if (target === targets) {
      const words = Buffer.from(Uint32Array.of(targets, ...contents.keys()).buffer);
      client.ChangeProperty(0, requestor, property, client.atoms.ATOM ?? 4, 32, words);
    } else if (content !== undefined) client.ChangeProperty(0, requestor, property, target, 8, Buffer.from(content));
    const answered = target === targets || content !== undefined;
    client.SendEvent(requestor, 0, 0, {
      name: 'SelectionNotify',
      seq: 0,
      time,
      requestor,
      selection,
      target,
      property: answered ? property : 0,
    });
  });
  const copyAgain = () => client.SetSelectionOwner(window, clipboard, 0);
  const areNewest = () => new Promise<boolean>((resolve) => client.GetSelectionOwner(clipboard, (_, owner) => resolve(owner === window)));
  copyAgain();
  // Once this is answered, whoever pastes gets the files.
  await atom('CLIPBOARD');
  return { copyAgain, areNewest, end: () => client.terminate() };
}
