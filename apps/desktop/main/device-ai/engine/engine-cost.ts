// Reads from the engine's log what memory it takes. No other line of that log is kept.
import { stripVTControlCharacters } from 'node:util';
import type { EngineCost } from '../scheduling/memory-admission.ts';

/**
 * Adds two groups to each pattern that embeds it, the amount and then the unit. The patterns below
 * count on that order when they read groups by position.
 */
const SIZE = String.raw`=\s*(\d+(?:\.\d+)?)\s*(GiB|MiB|KiB|GB|MB|KB|B)\b`;
const BUFFER = String.raw`(\S+)\s+(model|KV|RS|compute)\s+buffer size\s*${SIZE}`;
/**
 * A line about a KV buffer matches this as well, so both functions below try the buffer pattern
 * first.
 */
const CACHE = String.raw`llama_kv_cache\w*:.*?\bsize\s*${SIZE}`;
const BUFFER_LINE = new RegExp(BUFFER);
const KEPT_BUFFER = new RegExp(
  String.raw`(?:load_tensors|llama_kv_cache\w*|llama_memory_recurrent|sched_reserve):\s*${BUFFER}`,
);
const CACHE_LINE = new RegExp(CACHE);
/**
 * The lookahead skips lines that say "checkpoint(s)": their size belongs to many checkpoints
 * together, not to one.
 */
const CHECKPOINT = new RegExp(String.raw`context checkpoint(?!\(s\)).*?\bsize\s*${SIZE}`, 'i');
const KEPT_CHECKPOINT = new RegExp(
  String.raw`\b(?:created|restored|erasing|erased)\b.*?context checkpoint(?!\(s\)).*?\bsize\s*${SIZE}`,
);
const UNITS: Record<string, number> = {
  GiB: 2 ** 30,
  MiB: 2 ** 20,
  KiB: 2 ** 10,
  GB: 1e9,
  MB: 1e6,
  KB: 1e3,
  B: 1,
};

/** The part of a line that tells of memory, or null. */
export function allocationMetadata(line: string): string | null {
  const plain = stripVTControlCharacters(line);
  const part = KEPT_BUFFER.exec(plain) ?? CACHE_LINE.exec(plain);
  if (part) return part[0];
  const checkpoint = KEPT_CHECKPOINT.exec(plain);
  // The rewritten text starts with "context checkpoint", which is how AllocationLog.add tells it
  // from other lines, and CHECKPOINT can still read its size.
  return checkpoint && `context checkpoint size = ${checkpoint[1]} ${checkpoint[2]}`;
}

/**
 * Takes whole log lines as well as those cut down by allocationMetadata. Without a matching line a
 * figure stays 0; a slot count below 1 or with a fraction throws, since the caches are divided by
 * it.
 */
export function parseEngineCost(log: string, slots: number): EngineCost {
  if (!Number.isInteger(slots) || slots < 1) throw new Error('Invalid slot count');
  const totals = { model: 0, KV: 0, RS: 0 };
  const compute = new Map<string, number>();
  const summaries = new Map<string, number>();
  let checkpointBytes = 0;
  for (const line of log.split('\n')) {
    const buffer = BUFFER_LINE.exec(line);
    if (buffer) {
      const [, name = '', kind = '', amount, unit] = buffer;
      const size = bytes(amount, unit);
      // One name can report its compute buffer again, so the largest counts and not the sum: 10
      // and 8 MiB for CPU with 2 MiB for CUDA0 give 12 MiB.
      if (kind === 'compute') compute.set(name, Math.max(size, compute.get(name) ?? 0));
      else totals[kind as keyof typeof totals] += size;
      continue;
    }
    const summary = CACHE_LINE.exec(line);
    // The line itself is the key, so a summary that is logged twice counts once.
    if (summary) summaries.set(line.trim(), bytes(summary[1], summary[2]));
    const checkpoint = CHECKPOINT.exec(line);
    if (checkpoint) checkpointBytes = Math.max(checkpointBytes, bytes(checkpoint[1], checkpoint[2]));
  }
  // The KV buffers take precedence, and summaries count only when no buffer gave a size; adding
  // both would count the same cache twice. Shares are rounded up to whole bytes.
  return {
    weightsBytes: totals.model,
    kvBytesPerSlot: Math.ceil((totals.KV || sum(summaries)) / slots),
    recurrentStateBytesPerSlot: Math.ceil(totals.RS / slots),
    computeBytes: sum(compute),
    checkpointBytes,
  };
}

/** Keeps what tells of memory while the engine runs; of its many checkpoints, the largest. */
export class AllocationLog {
  #lines: string[] = [];
  #checkpoint = '';
  readonly #slots: number;
  #cost: EngineCost | undefined;

  constructor(slots: number) {
    this.#slots = slots;
  }

  add(line: string): void {
    if (!line.startsWith('context checkpoint')) this.#lines.push(line);
    else {
      // One slot will do here, because the checkpoint size isn't divided by slots.
      const size = (text: string) => parseEngineCost(text, 1).checkpointBytes;
      if (size(line) <= size(this.#checkpoint)) return;
      this.#checkpoint = line;
    }
    // The next call of cost() reads everything again. A checkpoint that is no larger has returned
    // before this and leaves the known cost in place.
    this.#cost = undefined;
  }

  clear(): void {
    this.#lines = [];
    this.#checkpoint = '';
    this.#cost = undefined;
  }

  cost(): EngineCost {
    // The slot count is first checked here, so a wrong one throws from cost() and not from the
    // constructor.
    this.#cost ??= parseEngineCost([...this.#lines, this.#checkpoint].join('\n'), this.#slots);
    return this.#cost;
  }
}

function bytes(amount = '0', unit = 'B'): number {
  // The patterns let through only units that UNITS has. 62.813 MiB becomes 65864204 bytes after
  // rounding.
  return Math.round(Number(amount) * UNITS[unit]!);
}

function sum(sizes: Map<string, number>): number {
  return [...sizes.values()].reduce((all, size) => all + size, 0);
}
