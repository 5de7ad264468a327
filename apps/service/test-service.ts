// The service, over a folder of its own, for all tests of a file.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll } from 'vitest';
import { type Service, type ServiceOptions, startService } from './service.ts';

export interface TestService extends Service {
  folder: string;
}

/** To be called where the file begins. It runs from the first test to the last. */
export function testService(options: Partial<ServiceOptions> = {}): TestService {
  const folder = mkdtempSync(join(tmpdir(), 'lx-service-'));
  const service = { folder } as TestService;
  beforeAll(async () => {
    const own = { port: 0, folder, built: folder, desktopPort: 0, sendMail() {} };
    Object.assign(service, await startService({ ...own, ...options }));
  });
  afterAll(async () => {
    await service.close();
    rmSync(folder, { recursive: true, force: true });
  });
  return service;
}
