// Tells those who may ask for which folders: their names, sealed for each person's devices. The service sees neither the
// names nor how many there are.
import { setTimeout } from 'node:timers/promises';
import { type SealedAskableList, sealAskableList } from '#shared/asks/askable/askable-list.ts';
import { rawDeviceKey } from '#shared/crypto/device-key.ts';
import type { SealTarget } from '#shared/crypto/envelope.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { admitsAsker } from '#shared/teammate/rules/decide.ts';
import type { AgentCore } from '../agent-core.ts';

const PAUSE_MS = 1000;
/** People come and go, and use new devices. */
const AGAIN_MS = 3600_000;

export function announceNames(core: AgentCore): void {
  const { service, device, person, folders, devices, ended, log } = core;
  if (!service) return;
  const key = rawDeviceKey(device.boxSecretKey);
  /** By workspace: what the lists said, and to which devices. */
  const lastTold = new Map<string, string>();
  let isDue = false;
  let isUnderWay = false;

  async function announce(): Promise<void> {
    const before = folders.list();
    const { workspaces } = await service!.ask('GET /teammate/config', {});
    await closeToLeft(before, new Set(workspaces.map(({ workspaceId }) => workspaceId)));
    for (const { workspaceId: workspace } of workspaces) {
      const { people } = await service!.ask(
        'GET /teammate/workspaces/:workspace/people',
        { workspace },
        { query: { deviceId: device.id } },
      );
      const readable: { userId: string; names: string[]; readers: SealTarget[] }[] = [];
      for (const { userId, devices: theirs } of people) {
        if (userId === person.userId) continue;
        const names = folders
          .list()
          .filter((rule) => admitsAsker(rule, { requesterId: userId, workspaceId: workspace }))
          .map(({ name }) => name);
        const readers = names.length > 0 ? await devices.sealTo(userId, theirs, { pressed: false }) : [];
        if (readers.length > 0) readable.push({ userId, names, readers });
      }
      const told = JSON.stringify(readable);
      if (told === lastTold.get(workspace)) continue;
      const lists: Record<string, SealedAskableList> = {};
      for (const { userId, names, readers } of readable) {
        const list = { workspaceId: workspace, forUserId: userId, team: true, names, at: Date.now() };
        lists[userId] = await sealAskableList(list, { key, deviceId: device.id }, readers);
      }
      const body = { workspaceId: workspace, lists };
      await service!.ask('PUT /teammate/devices/:device/askable', { device: device.id }, { body });
      lastTold.set(workspace, told);
    }
  }

  /**
   * Whoever comes back to a team shares nothing there until they say so again. Only teams that a folder had before the service was
   * asked: somebody may have joined one since.
   */
  async function closeToLeft(before: readonly FolderRule[], teams: ReadonlySet<string>): Promise<void> {
    for (const { path, workspaceIds: named = [] } of before) {
      const left = new Set(named.filter((id) => !teams.has(id)));
      const workspaceIds = folders.list().find((rule) => rule.path === path)?.workspaceIds;
      if (!workspaceIds?.some((id) => left.has(id))) continue;
      await folders.update(path, { workspaceIds: workspaceIds.filter((id) => !left.has(id)) });
    }
  }

  /** Several changes in a row are told once. */
  async function soon(): Promise<void> {
    isDue = true;
    if (isUnderWay) return;
    isUnderWay = true;
    while (isDue && !ended.aborted) {
      await setTimeout(PAUSE_MS, undefined, { ref: false, signal: ended }).catch(() => {});
      if (ended.aborted) break;
      isDue = false;
      await announce().catch((error) => {
        if (!ended.aborted) log.warn('[teammate-folders] names not announced', { code: errCode(error) });
      });
    }
    isUnderWay = false;
  }

  folders.onChange(() => void soon());
  service.on((event) => {
    // Whoever asks may do so with a device that is new.
    if (event.type === 'resync' || event.type === 'ask') void soon();
  });
  const again = setInterval(() => void soon(), AGAIN_MS).unref();
  ended.addEventListener('abort', () => clearInterval(again));
}
