import { type PointerEvent, useEffect, useState } from 'react';

/** Who hasn't moved the pointer for that long isn't about to press. */
const AIM_MS = 3000;
const PRESSABLE = 'button, a[href], [role="checkbox"]';

/** Rows that stay as they are while the user aims at something in them: a new one would take the place of what is to be pressed. */
export function useSteadyRows<Rows>(latest: Rows) {
  const [held, setHeld] = useState<{ readonly rows: Rows; readonly since: number }>();
  useEffect(() => {
    if (!held) return;
    const timer = setTimeout(setHeld, AIM_MS, undefined);
    return () => clearTimeout(timer);
  }, [held]);
  const release = () => setHeld(undefined);
  const onPointerMove = ({ target, timeStamp }: PointerEvent) => {
    if (!(target instanceof Element && target.closest(PRESSABLE))) return release();
    // Each movement draws nothing anew, unless the time is soon up.
    setHeld((held) => (held && timeStamp - held.since < AIM_MS / 3 ? held : { rows: held?.rows ?? latest, since: timeStamp }));
  };
  return { rows: held?.rows ?? latest, onPointerMove, onPointerLeave: release };
}
