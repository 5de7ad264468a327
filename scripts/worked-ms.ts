/**
 * For tests of what must not take long: so much has this thread worked, in milliseconds. What others do on the machine meanwhile doesn't
 * count.
 */
export function workedMs(): number {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
}

/** The longest that this thread has worked on one thing while the task ran: so long it has answered nobody else. */
export async function longestHoldMs(task: () => Promise<unknown>): Promise<number> {
  let longest = 0;
  let before = workedMs();
  const look = () => {
    const now = workedMs();
    longest = Math.max(longest, now - before);
    before = now;
  };
  const looking = setInterval(look, 1);
  try {
    await task();
    look();
  } finally {
    clearInterval(looking);
  }
  return longest;
}
