/*
 * Checks that an upload keeps to the folder its page had at the start. The address bar is set to a
 * preview path, and the mocked service moves the page to another folder before it answers.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { askService } from '../../core/comments/service-access.ts';
import { __uploadMediaFile } from './media-upload.ts';

vi.mock(import('../../core/comments/service-access.ts'), () => ({ askService: vi.fn() }));

test('a picture is named as it lies beside its page, also when that gets another folder while it is on its way', async () => {
  const before = location.href;
  onTestFinished(() => history.replaceState(null, '', before));
  history.replaceState(null, '', '/api/v1/preview/harbour/Spring%20fair/Plan.html');
  vi.mocked(askService).mockImplementation(async () => {
    history.replaceState(null, '', '/api/v1/preview/harbour/Summer%20fair/Plan.html');
    return { ok: true, status: 200, data: {} };
  });
  expect(await __uploadMediaFile(new File(['x'], 'boat.png'))).toMatch(/^media\/\d+-boat\.png$/);
  // The page is sent decoded, with a space for %20, and under its first folder.
  expect(vi.mocked(askService).mock.calls[0]![2]).toMatchObject({ page: 'harbour/Spring fair/Plan.html' });
});
