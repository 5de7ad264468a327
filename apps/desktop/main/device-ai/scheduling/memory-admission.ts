// Whether the computer has memory for one more session of the engine.

/** In bytes, as the engine reports it. */
export interface EngineCost {
  weightsBytes: number;
  kvBytesPerSlot: number;
  recurrentStateBytesPerSlot: number;
  computeBytes: number;
  /** The largest single one. */
  checkpointBytes: number;
}

export interface AdmittedSession {
  id: string;
  priority: 'fg' | 'bg';
  /** A job runs in it. */
  busy: boolean;
  lastUsed: number;
}

export interface AdmissionRequest {
  sessions: readonly AdmittedSession[];
  priority: 'fg' | 'bg';
}

/** `evict`: that session gives its slot up first. `queue`: wait. */
export type AdmissionDecision = { admit: true; evict?: string } | { admit: false; queue: true };
export type SlotAdmission = (request: AdmissionRequest) => AdmissionDecision;

export const GIB = 1024 ** 3;
const LEAST_FREE = 1.5 * GIB;
const CHECKPOINTS = 4;

/** The engine's memory with so many sessions. */
export function projectedBytes(cost: EngineCost, sessions: number): number {
  return (
    cost.weightsBytes + cost.computeBytes + sessions * (cost.kvBytesPerSlot + cost.recurrentStateBytesPerSlot)
  );
}

export function admit(wanted: {
  cost: EngineCost;
  sessions: readonly Pick<AdmittedSession, 'id' | 'priority'>[];
  budgetBytes: number;
  osFreeBytes: number;
  /** Session ids, the longest unused first. */
  lru: readonly string[];
  checkpointCap?: number;
}): { admit: true } | { admit: false; evict: string } | { admit: false; queue: true } {
  const { cost, sessions, budgetBytes, osFreeBytes, lru, checkpointCap = CHECKPOINTS } = wanted;
  const isCount = (value: number) => Number.isFinite(value) && value >= 0;
  if (!Number.isInteger(checkpointCap) || checkpointCap < 0 || !Object.values(cost).every(isCount))
    throw new Error('invalid admission cost');
  const checkpoints = checkpointCap * cost.checkpointBytes;
  const fits = (count: number, freed: number) =>
    projectedBytes(cost, count) <= budgetBytes &&
    (checkpoints === 0 || osFreeBytes + freed - checkpoints >= LEAST_FREE);
  if (fits(sessions.length + 1, 0)) return { admit: true };
  const place = ({ id }: { id: string }) => (lru.includes(id) ? lru.indexOf(id) : lru.length);
  const [idle] = sessions.filter(({ priority }) => priority === 'bg').toSorted((a, b) => place(a) - place(b));
  return idle && fits(sessions.length, checkpoints)
    ? { admit: false, evict: idle.id }
    : { admit: false, queue: true };
}

/** Refines the decision by free slots, once the engine has told what it costs. */
export function memoryAdmit(options: {
  cost: () => EngineCost;
  slots: number;
  slotAdmission: SlotAdmission;
  checkpointCap?: number;
  budgetGiB: number;
  osFreeBytes: () => number;
  /** Told once, in GiB. */
  onOverBudget?: (size: number) => void;
}): SlotAdmission {
  const { slots, slotAdmission, checkpointCap, budgetGiB, osFreeBytes, onOverBudget } = options;
  let hasTold = false;
  return (request) => {
    const { sessions, priority } = request;
    const bySlots = slotAdmission(request);
    if (!bySlots.admit) return sessions.some(({ busy }) => busy) ? { admit: false, queue: true } : bySlots;
    const cost = options.cost();
    if (cost.weightsBytes === 0) return bySlots;
    const whole = projectedBytes(cost, slots);
    if (whole > budgetGiB * GIB && !hasTold) {
      hasTold = true;
      onOverBudget?.(whole / GIB);
    }
    const idle = sessions.filter(({ busy }) => !busy).toSorted((a, b) => a.lastUsed - b.lastUsed);
    const decision = admit({
      cost,
      checkpointCap,
      osFreeBytes: osFreeBytes(),
      // One at work is never sent away.
      sessions: sessions.map((one) => ({ id: one.id, priority: one.busy ? 'fg' : one.priority })),
      budgetBytes: Math.max(budgetGiB * GIB, whole),
      lru: idle.map(({ id }) => id),
    });
    if (decision.admit) return bySlots;
    if ('evict' in decision) return { admit: true, evict: decision.evict };
    // Sessions stay when their work is done: the person would wait in vain. One for another takes no more memory.
    if (priority === 'fg' && idle[0]) return { admit: true, evict: idle[0].id };
    return priority === 'fg' && sessions.length === 0 ? bySlots : { admit: false, queue: true };
  };
}
