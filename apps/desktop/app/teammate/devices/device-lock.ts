// Two tabs that open at once must not make two devices of one browser, nor overwrite what the other has just learned.

type Locks = Pick<LockManager, 'request'> | null | undefined;

const queues = new Map<string, Promise<unknown>>();

/** Runs the task while no other of this person's makes or reads the device: in all tabs, or at least in this page. */
export function withDeviceLock<T>(userId: string, task: () => Promise<T>, locks?: Locks): Promise<T> {
  return withLock(`lx-tm-device:${userId}`, task, locks);
}

export function withLock<T>(
  name: string,
  task: () => Promise<T>,
  locks: Locks = globalThis.navigator?.locks,
): Promise<T> {
  if (locks) return locks.request(name, { mode: 'exclusive' }, task) as Promise<T>;
  const result = (queues.get(name) ?? Promise.resolve()).then(task);
  const settled = result.catch(() => {});
  queues.set(name, settled);
  void settled.then(() => {
    if (queues.get(name) === settled) queues.delete(name);
  });
  return result;
}
