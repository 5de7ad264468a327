// What the person has asked their own computers for comes to the browser that asked, as soon as they have chosen it.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { deliver } from './deliver.ts';
import { sampleBytes } from './sample-bytes.ts';
import type { World } from './world.ts';

export async function sendToMyself(
  world: World,
  { id, scope, target: { id: targetId } }: ReceivedAsk,
  refs: readonly string[],
): Promise<void> {
  const ask = scope === 'self' ? world.st.sent.find((one) => one.id === id) : undefined;
  const target = ask?.targets.find((one) => one.id === targetId);
  if (!ask || !target) return;
  const ids: string[] = [];
  for (const plain of world.offers.get(targetId) ?? []) {
    for (const row of plain.candidates) {
      // Of several computers' lists, a row is called with its computer before it.
      if (!refs.some((ref) => ref === row.ref || ref === `${plain.agentDeviceId}:${row.ref}`)) continue;
      ids.push(deliver(world, ask, target, await sampleBytes(world, row), plain.agentDeviceId));
    }
  }
  if (ids.length > 1) target.deliveryIds = ids;
  world.emit({ type: 'update', askId: id, targetId, status: 'sent' });
}
