import type { EngineConnection } from '../connection/transport.ts';

export interface EngineCapacity {
  modelPath: string;
  /** Texts that it can hold at the same time. */
  slots: number;
  /** In tokens. */
  ctxPerSlot: number;
  kvType: string;
  /** Places for each slot to which it can go back. */
  ctxCheckpoints?: number;
  /** "cpu" leaves the graphics card alone. */
  backend?: string;
}

/** The key isn't among them: everybody on this computer can read a program's arguments. */
export function engineArgs(
  capacity: EngineCapacity,
  { socketPath, port }: Pick<EngineConnection, 'socketPath' | 'port'>,
  slotFolder: string,
): string[] {
  const { modelPath, slots, ctxPerSlot, kvType, ctxCheckpoints = 4, backend } = capacity;
  const isCount = (value: number, least: number) => Number.isSafeInteger(value) && value >= least;
  if (!isCount(slots, 1) || !isCount(ctxPerSlot, 1)) throw new Error('Invalid engine capacity');
  if (!isCount(ctxCheckpoints, 0)) throw new Error('Invalid checkpoint count');
  return [
    ...['-m', modelPath, '-np', `${slots}`, '-c', `${slots * ctxPerSlot}`],
    ...['-ctk', kvType, '-ctv', kvType, '--ctx-checkpoints', `${ctxCheckpoints}`, '--cache-ram', '0'],
    ...['--jinja', '-fa', 'on', '--reasoning-budget', '0', '--slot-save-path', slotFolder],
    // Tells what memory it takes.
    ...['-lv', '4'],
    ...['--offline', '--no-webui', '--no-agent', '--no-ui-mcp-proxy'],
    ...['--host', socketPath ?? '127.0.0.1', ...(port === undefined ? [] : ['--port', `${port}`])],
    ...(backend === 'cpu' ? ['-dev', 'none', '--no-op-offload'] : []),
  ];
}
