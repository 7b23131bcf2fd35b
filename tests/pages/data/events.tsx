/*
 * Subscribes to the event stream while the button is on, and turns each callback into a line of
 * the list.
 */
import { useEffect, useReducer, useState } from 'react';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { useSignedInAccountId } from '../../../renderer/server/auth-state.tsx';
import { Button } from '../../../renderer/ui/controls/button.tsx';
import { List } from './list.tsx';

interface Line {
  readonly id: string;
  readonly text: string;
}

/** Follows the account's events over HTTP, and notes what the stream tells. */
export function Events() {
  const account = useSignedInAccountId();
  const [isFollowing, setFollowing] = useState(false);
  // Lines are only ever appended, so the length before adding is a unique and lasting id: 0, 1, 2.
  const [lines, note] = useReducer((lines: readonly Line[], text: string) => [...lines, { id: String(lines.length), text }], []);
  // Runs only with an account and the button on. Switching off, changing the account or leaving
  // the page stops the subscription.
  useEffect(() => {
    if (!isFollowing || account === null) return;
    // The cursor lives as long as one subscription; following again begins at 0.
    let last = 0;
    const set = (seq: number) => {
      last = seq;
    };
    const subscription = zeluServerSdk.events.stream({
      cursorStore: { get: () => last, set },
      replayLimit: 1000,
      onOpen: () => note('connected'),
      onEvent: ({ seq }) => note(`event ${seq}`),
      onPush: ({ seq }) => note(`push ${seq}`),
      // If 5 was expected and 8 came, the line says "missed 3".
      onGap: ({ expectedSeq, actualSeq }) => note(`missed ${actualSeq - expectedSeq}`),
      onError: ({ message }) => note(`failed: ${message}`),
    });
    return () => subscription.stop();
  }, [isFollowing, account]);
  const toggle = (
    <Button selected={isFollowing} onClick={() => setFollowing(!isFollowing)}>
      Follow
    </Button>
  );
  return (
    <List title="Events" empty="Nothing has happened yet." query={{ error: undefined, isLoading: false }} items={lines} actions={toggle}>
      {({ text }) => <span className="data-text">{text}</span>}
    </List>
  );
}
