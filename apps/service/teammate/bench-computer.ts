// The service, or a person's computer, as a process of its own for measures. Its arguments are a folder, who it is, and for
// a computer the service's address; it is told what to do in messages.
import { setTimeout } from 'node:timers/promises';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { startService } from '../service.ts';
import { testAgent } from './test-agent.ts';
import { searchForNothing } from './test-search.ts';

export interface Cost {
  /** MiB beyond what the process had before. */
  memory: number;
  /** The longest that its main thread worked without a pause, in ms. */
  held: number;
}

interface Order {
  ask?: string;
  receive?: true;
  decide?: true;
  send?: string;
  askId?: string;
  targetId?: string;
}

const [folder = '', who = '', origin = ''] = process.argv.slice(2);
if (process.send) {
  if (who === 'service') {
    const service = await startService({ port: 0, folder: `${folder}/service`, built: folder, desktopPort: 0 });
    process.send(service.origin);
  } else await beComputer();
}

async function beComputer(): Promise<void> {
  searchForNothing('video/mp4');
  const { core, call } = await testAgent({ origin, folder }, who, who);
  const service = core.service!;
  const deviceId = core.device.id;
  while (!service.connected) await setTimeout(20);

  let decided: ReceivedAsk;
  process.on('message', async ({ ask: text, decide, send, askId = '', targetId = '' }: Order) => {
    if (text) {
      const body = { workspaceId: 'ws-harbour', scope: 'person', toUserId: 'ben', text, deviceId } as const;
      const { ask } = await service.ask('POST /teammate/asks', {}, { body });
      await call('agent:noteAsk', [ask.id, ['ben']]);
      process.send!({ askId: ask.id, targetId: ask.targets[0]!.id });
    } else if (decide) {
      const query = { box: 'received', deviceId } as const;
      const { ask } = await service.ask('GET /teammate/asks/:ask', { ask: askId }, { query });
      if (!('target' in ask)) throw new Error('No received ask');
      const body = { deviceId, decision: 'send' } as const;
      await service.ask('POST /teammate/targets/:target/decide', { target: targetId }, { body });
      decided = ask;
      process.send!('decided');
    } else if (send) {
      const files = [{ ref: send, sha256: '' }];
      process.send!(
        await costOf(() => core.sending.send({ ask: decided, files, mode: 'item', decidedBy: deviceId })),
      );
    } else {
      process.send!(
        await costOf(async () => {
          while (!((await call('agent:received', [])) as unknown[]).length) await setTimeout(20);
        }),
      );
    }
  });
  process.send!('ready');
}

async function costOf(work: () => Promise<unknown>): Promise<Cost> {
  const before = process.memoryUsage().rss / 1024;
  // Its own work alone: on a busy machine it waits for others, too.
  const worked = () => Object.values(process.threadCpuUsage()).reduce((sum, time) => sum + time) / 1000;
  let last = worked();
  let held = 0;
  const ticking = setInterval(() => {
    const now = worked();
    held = Math.max(held, now - last);
    last = now;
  }, 1);
  try {
    await work();
  } finally {
    clearInterval(ticking);
  }
  return { memory: (process.resourceUsage().maxRSS - before) / 1024, held };
}
