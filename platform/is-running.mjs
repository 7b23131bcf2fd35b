/**
 * Whether a process of that number runs, also one of another user. Plain JavaScript, because the launcher asks before anything is built.
 *
 * @param {number} pid
 */
export function isRunning(pid) {
  try {
    return process.kill(pid, 0);
  } catch (failure) {
    return failure.code === 'EPERM';
  }
}
