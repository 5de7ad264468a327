import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { leaveFor } from '../../accounts/gates/gate-ways.ts';
import { OuterAdmin } from './outer-admin.tsx';

vi.mock('../../accounts/gates/gate-ways.ts', () => ({ leaveFor: vi.fn(), signInAddress: () => '/login' }));
vi.mock('../../admin/frame/shell.tsx', () => ({ SysAdminShell: () => 'The console' }));

afterEach(() => {
  vi.restoreAllMocks();
  vi.mocked(leaveFor).mockClear();
});
const answers = (status: number, account: object = {}) =>
  vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json(account, { status }));

test.each([
  ['nobody', 401, {}, '/login'],
  ['who isn’t staff', 200, { id: 'ben' }, '/app/'],
])('%s is led away', async (_who, status, account, address) => {
  answers(status, account);
  await render(<OuterAdmin />);
  await vi.waitFor(() => expect(leaveFor).toHaveBeenCalledWith(address));
  await expect.element(page.getByText('The console')).not.toBeInTheDocument();
});

test('while the service starts anew, staff stay where they are and try again', async () => {
  answers(503);
  await render(<OuterAdmin />);
  const again = page.getByRole('button', { name: 'Try again' });
  await expect.element(again).toBeVisible();
  answers(200, { id: 'emil', isSupport: true });
  await again.click();
  await expect.element(page.getByText('The console')).toBeVisible();
  expect(leaveFor).not.toHaveBeenCalled();
});
