import { afterEach, expect, test, vi } from 'vitest';
import { forgetStreamRequest, recallStreamRequest } from '../../../create/composer/request-recall.ts';
import { onIntakeCancel } from '../ask-before.ts';
import { intake, NO_INTAKE } from '../flow/intake.ts';
import { buildFromData, hearDashboard, onGenerate } from './dashboard-doors.ts';

const opened = vi.hoisted(() => vi.fn(async () => {}));
vi.mock('../../open-page/open-file-path.ts', () => ({ handleOpenFilePath: opened }));

const SAID = { __veskaruneDashboard: true, publicId: 'd1' } as const;
afterEach(() => {
  forgetStreamRequest();
  intake.set(NO_INTAKE);
  vi.unstubAllGlobals();
});

test('what is asked for over collected data builds on it', () => {
  hearDashboard({ ...SAID, action: 'build-from-data', summary: 'Monday, 3' });
  expect(buildFromData.get()).toEqual({ publicId: 'd1', summary: 'Monday, 3' });
  onGenerate('A poster', 'Monday, 3');
  expect(buildFromData.get()).toBeNull();
  expect(intake.get()).toMatchObject({
    prompt: 'A poster',
    dataGrounding: { publicId: 'd1', liveData: 'Monday, 3' },
  });
  onIntakeCancel();
  expect(recallStreamRequest()).toBe('A poster');
});

test('the form that collects the data is opened', async () => {
  vi.stubGlobal('fetch', async (address: string) =>
    Response.json(address.includes('by-public-id') ? { id: 'p1' } : { filePath: 'ws/Fair/Form.html' }),
  );
  hearDashboard({ ...SAID, action: 'open-source-form' });
  await expect.poll(() => opened.mock.calls).toEqual([['ws/Fair/Form.html']]);
});
