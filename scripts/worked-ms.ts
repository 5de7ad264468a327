/**
 * For tests of what must not take long: so much has this thread worked, in milliseconds. What others do on the machine meanwhile doesn't
 * count.
 */
export function workedMs(): number {
  const { user, system } = process.threadCpuUsage();
  return (user + system) / 1000;
}
