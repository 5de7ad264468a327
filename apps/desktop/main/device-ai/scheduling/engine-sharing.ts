// What the sessions of one engine share its time and the computer's memory by. A new engine gets new ones.
import { deviceAiLog } from '#shared/device-ai/device-log.ts';
import type { EngineSupervisor } from '../engine/process/supervisor.ts';
import { osAvailableBytes } from './free-memory.ts';
import { memoryAdmit, type SlotAdmission } from './memory-admission.ts';
import { createScheduler, type Scheduler } from './scheduler.ts';

/** Tokens a second, before the engine has read anything. */
const READ_RATE_0 = 200;

export interface EngineSharing {
  scheduler: Scheduler;
  /** The rule by free slots, refined by the memory that there is. */
  admission(bySlots: SlotAdmission): SlotAdmission;
}

export function engineSharing(options: {
  supervisor: Pick<EngineSupervisor, 'cost'>;
  slots: number;
  /** What the engine may take without a warning. */
  budgetGiB: number;
  ctxCheckpoints?: number;
}): EngineSharing {
  const { supervisor, slots, budgetGiB, ctxCheckpoints } = options;
  const osFreeBytes = osAvailableBytes();
  return {
    scheduler: createScheduler({ readRate0: READ_RATE_0, now: Date.now }),
    admission: (slotAdmission) =>
      memoryAdmit({
        slots,
        budgetGiB,
        slotAdmission,
        osFreeBytes,
        checkpointCap: ctxCheckpoints,
        cost: () => supervisor.cost,
        onOverBudget: (size) =>
          deviceAiLog.warn('engine_over_budget', { gib: Math.round(size * 10) / 10, budgetGiB }),
      }),
  };
}
