// The area "report": what may go with a person's report of a problem. They see all of it before it goes.
import { release } from 'node:os';
import type { AgentCore } from './agent-core.ts';
import type { Verbs } from './areas.ts';

const SYSTEMS: Readonly<Record<string, string>> = { darwin: 'macOS', win32: 'Windows', linux: 'Linux' };

export function reportVerbs({ desk, device }: Pick<AgentCore, 'desk' | 'device'>): Verbs {
  return {
    facts: () => ({
      appVersion: desk.version,
      os: `${SYSTEMS[device.platform] ?? device.platform} ${release().split('-')[0]}`,
    }),
    /** Null where there is no window to take one of. */
    async picture() {
      const picture = await desk.picture?.().catch(() => null);
      return picture ? { dataUrl: `data:image/jpeg;base64,${Buffer.from(picture).toString('base64')}` } : null;
    },
  };
}
