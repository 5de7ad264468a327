// What belongs to the person here: the folders that are shared, the devices, the settings. Each change goes to the host
// first; a failure is the caller's, and leaves the state as it was.
import type { AgentSettings } from '#shared/shell/teammate-agent.ts';
import type { FolderPatch, FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { addOutcome } from '#shared/teammate/rules/access.ts';
import { type AccessChange, accessPatch } from '#shared/teammate/rules/access-patch.ts';
import { withoutSharing } from '#shared/teammate/rules/apply-rule-patch.ts';
import type { ModelCore, TeammateState } from './model-state.ts';
import { readNotices } from './people-reads.ts';
import { keptValue } from './same-value.ts';

export function ownThings(core: ModelCore, onDevices: () => void) {
  const { host, store, patch } = core;
  const replaceFolder = (rule: FolderRule) =>
    patch(({ folders }) => ({
      folders: folders.some(({ path }) => path === rule.path)
        ? folders.map((one) => (one.path === rule.path ? rule : one))
        : [...folders, rule],
    }));

  async function refreshDevices(): Promise<void> {
    const devices = await host.myDevices();
    patch(({ myDevices }) => ({ myDevices: keptValue(myDevices, devices) }));
    readNotices(core);
  }

  /** The host has done something with a device; what it knows now is shown, also when it refused. */
  async function withDevice(work: Promise<void>): Promise<void> {
    try {
      await work;
    } finally {
      readNotices(core);
    }
    onDevices();
    await refreshDevices().catch(() => {});
  }

  async function updateFolder(path: string, change: FolderPatch): Promise<FolderRule> {
    const rule = await host.updateFolder(path, change);
    replaceFolder(rule);
    return rule;
  }

  async function removeFolder(path: string): Promise<void> {
    await host.removeFolder?.(path);
    const folders = (await host.folders?.().catch(() => null)) ?? withoutSharing(store.get().folders, path);
    patch({ folders });
  }

  return {
    /** Whatever can't be read keeps the value that it has. */
    async read(): Promise<void> {
      const told = <Name extends keyof TeammateState>(
        name: Name,
        value: Promise<TeammateState[Name]> | undefined,
      ) =>
        value?.then(
          (now) => patch({ [name]: now }),
          () => {},
        );
      await Promise.all([
        told('folders', host.folders?.()),
        told('settings', host.settings?.()),
        told(
          'paused',
          host.agentStatus?.().then(({ paused }) => paused),
        ),
        refreshDevices().catch(() => {}),
      ]);
    },

    actions: {
      refreshDevices,

      /** Null when the person has cancelled. Without a team, all of them may ask there; with null, none. */
      async addFolder(teamId?: string | null): Promise<FolderRule | null> {
        const before = store.get().folders;
        const rule = await host.addFolder(
          teamId === undefined ? undefined : { workspaceIds: teamId ? [teamId] : [] },
        );
        if (!rule) return null;
        const outcome = addOutcome(
          before.find(({ path }) => path === rule.path),
          rule,
          teamId,
        );
        const { addResult, ...kept } = rule;
        replaceFolder(kept);
        return outcome === 'not-shared' ? rule : { ...rule, addResult: outcome };
      },
      updateFolder,
      removeFolder,

      async setAccess(path: string, change: AccessChange): Promise<void> {
        const rule = store.get().folders.find((one) => one.path === path);
        const step = rule && accessPatch(rule, change);
        if (step === 'remove') await removeFolder(path);
        else if (step) await updateFolder(path, step);
      },

      async setSettings(change: Partial<AgentSettings>): Promise<void> {
        await host.setSettings(change);
        const name = change.deviceName?.trim();
        patch(({ settings, device }) => ({
          settings: {
            ...settings,
            ...change,
            ...(name !== undefined && { deviceName: name || settings.deviceName }),
          },
          device: device && name ? { ...device, name } : device,
        }));
      },

      confirmDevice: (deviceId: string) => withDevice(host.confirmDevice(deviceId)),
      rejectDevice: (deviceId: string) => withDevice(host.rejectDevice(deviceId)),
      dismissDeviceNotice: (deviceId: string) => withDevice(host.dismissDeviceNotice(deviceId)),
      /** Fails when the key has changed again since its code was shown; the newest code is in the warning then. */
      trustKey: (deviceId: string, shownCode: string) => withDevice(host.trustKey(deviceId, shownCode)),
    },
  };
}
