/** The longest step that one frame may tell: a pause must not skip an animation. */
const MAX_FRAME_SECONDS = 0.05;

/**
 * Calls `frame` on animation frames while the canvas can be seen.
 * `dt` is the time since the previous frame in seconds.
 */
export function runWhileVisible(canvas: HTMLCanvasElement, frame: (now: number, dt: number) => void): () => void {
  let isOnScreen = true;
  const observer =
    typeof IntersectionObserver === 'undefined'
      ? undefined
      : new IntersectionObserver((entries) => {
          isOnScreen = entries.some((entry) => entry.isIntersecting);
        });
  observer?.observe(canvas);

  let previous = performance.now();
  const step = (now: number) => {
    request = requestAnimationFrame(step);
    const dt = Math.min(Math.max((now - previous) / 1000, 0), MAX_FRAME_SECONDS);
    previous = now;
    if (isOnScreen && document.visibilityState === 'visible') frame(now, dt);
  };
  let request = requestAnimationFrame(step);
  return () => {
    cancelAnimationFrame(request);
    observer?.disconnect();
  };
}
