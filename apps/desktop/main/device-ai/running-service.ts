// There is one text AI on this computer at a time. Another model takes its place only when nobody waits for an answer.
import type { DeviceService } from './device-service.ts';
import type { DeviceModelSetting } from './model-setting.ts';

const POLL_MS = 5000;
const QUIET_POLLS = 2;

type Service = Pick<DeviceService, 'boot' | 'stop' | 'runningJobs' | 'forgetPerson'>;

export interface RunningDeviceAi<S extends Service = DeviceService> {
  /** Gives the one that runs or is starting, or else a new one once it has started. Its `state` tells whether it could. */
  startDeviceAi(setting: DeviceModelSetting): Promise<S>;
  switchDeviceAi(setting: DeviceModelSetting): Promise<void>;
  /** Somebody else works on this computer now. */
  forgetPerson(): void;
}

export function runningDeviceAi<S extends Service>(options: {
  make(setting: DeviceModelSetting): S;
  onQuit(hear: () => void): unknown;
  log: { info(line: string): void };
}): RunningDeviceAi<S> {
  const { make, onQuit, log } = options;
  let running: S | null = null;

  async function startDeviceAi(setting: DeviceModelSetting): Promise<S> {
    if (running) return running;
    const service = make(setting);
    running = service;
    onQuit(() => void service.stop());
    await service.boot();
    return service;
  }

  async function switchDeviceAi(setting: DeviceModelSetting): Promise<void> {
    const old = running;
    if (old) {
      for (let quiet = 0; quiet < QUIET_POLLS; quiet = old.runningJobs() === 0 ? quiet + 1 : 0) {
        await new Promise<void>((done) => void setTimeout(done, POLL_MS).unref());
        if (running !== old) return;
      }
      log.info(`[ai-device] switching the engine to ${setting.variant.id}`);
      running = null;
      await old.stop();
    }
    await startDeviceAi(setting);
  }

  return { startDeviceAi, switchDeviceAi, forgetPerson: () => running?.forgetPerson() };
}
