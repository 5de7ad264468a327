// The staff's section about affiliates: a stranger's license never runs, and sign-ups go only to the partner for whom they were
// found.
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { currentNotices, dismissToast } from '../../../core/kit/notices/notices.ts';
import { I18nProvider } from '../../../core/words/provider.tsx';
import { AppStatusBadge, PartnerStatusBadge, PayoutStatusBadge } from './badges.tsx';
import { openLicense } from './open-license.ts';
import { RetroTool } from './retro-tool.tsx';

const told = () => currentNotices().toasts.map(({ message }) => message);
let sent: { route: string; body: Record<string, unknown> }[];
let answer: (route: string) => Response | Promise<Response>;

beforeEach(() => {
  sent = [];
  for (const { id } of currentNotices().toasts) dismissToast(id);
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    const route = address.replace(/^.*\/affiliates\//, '');
    if (body) sent.push({ route, body: JSON.parse(await new Response(body).text()) });
    return answer(route);
  });
  return () => {
    cleanup();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  };
});

test('a license opens as what its first bytes say; what could run is saved', async () => {
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  const saved = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  const headers = { 'Content-Type': 'text/html' };
  const openAs = async (start: number[] | string) => {
    answer = () => new Response(typeof start === 'string' ? start : new Uint8Array(start), { headers });
    await openLicense('a/b');
    return [opened.mock.calls.map(([address]) => String(address)), saved.mock.calls.length] as const;
  };
  expect(await openAs('<svg onload="alert(1)" xmlns="http://www.w3.org/2000/svg"/>')).toEqual([[], 1]);
  expect(await openAs('%PDF-1.7')).toEqual([[expect.stringMatching(/\/applications\/a%2Fb\/license$/)], 1]);
  const [[, picture]] = await openAs([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
  vi.unstubAllGlobals();
  expect((await (await fetch(picture!)).blob()).type).toBe('image/png');
  expect(opened.mock.calls.every(([, , features]) => features === 'noopener')).toBe(true);
});

test('a refused license says why', async () => {
  answer = () => Response.json({ message: 'There is no license' }, { status: 404 });
  await openLicense('a');
  answer = () => new Response('<html>', { status: 502 });
  await openLicense('a');
  expect(told()).toEqual(['There is no license', 'HTTP 502']);
});

test('sign-ups go to the partner for whom they were found, and another code takes them away', async () => {
  const candidates = ['u1', 'u2'].map((userId) => ({
    userId,
    name: `Name ${userId}`,
    signedUpAt: '2026-12-01T09:00:00Z',
    inviteCode: 'A',
    minutesAfterClick: null,
  }));
  answer = (route) =>
    Response.json(
      route.endsWith('attribute') ? { attributed: 1, total: 1, referralCode: 'FIORI' } : { candidates },
    );
  await render(
    <I18nProvider>
      <RetroTool />
      <NoticeHost />
    </I18nProvider>,
  );
  const code = page.getByRole('textbox', { name: 'Referral code' });
  await code.fill(' FIORI ');
  await page.getByRole('textbox', { name: 'Invite codes' }).fill('A; B,,C\nD');
  await page.getByRole('textbox', { name: 'Minutes after a click' }).fill('0');
  await userEvent.keyboard('{Enter}');
  const attribute = page.getByRole('button', { name: /^Attribute/ });
  await expect.element(attribute).toBeDisabled();
  const asked = { referralCode: 'FIORI', inviteCodes: ['A', 'B', 'C', 'D'] };
  expect(sent).toEqual([{ route: 'retro/candidates', body: { ...asked, windowMinutes: 60 } }]);

  await page.getByRole('checkbox', { name: /Name u2/ }).click();
  await attribute.click();
  await expect.poll(told).toEqual(['Attributed 1/1 to FIORI']);
  await expect.poll(() => sent.length).toBe(3);
  expect(sent[1]).toEqual({ route: 'retro/attribute', body: { ...asked, userIds: ['u2'] } });
  await expect.element(page.getByRole('checkbox', { name: /Name u2/ })).not.toBeChecked();

  await code.fill('OTHER');
  expect(page.getByRole('checkbox').elements()).toEqual([]);
});

test('each status has its words and its tone', async () => {
  await render(
    <>
      {['CHANGES_REQUESTED', 'DECLINED', 'constructor'].map((status) => (
        <AppStatusBadge key={status} status={status} />
      ))}
      {['APPROVED', 'PAUSED'].map((status) => (
        <PartnerStatusBadge key={status} status={status} />
      ))}
      {['paid', 'clawedback', 'CLAWED_BACK', 'held', undefined].map((status) => (
        <PayoutStatusBadge key={status ?? ''} status={status} />
      ))}
    </>,
  );
  const badges = [...document.querySelectorAll<HTMLElement>('.pk-badge')];
  expect(badges.map(({ textContent, dataset }) => `${textContent} ${dataset.tone}`)).toEqual([
    ...['PENDING amber', 'DECLINED red', 'PENDING amber'],
    ...['APPROVED blue', 'PAUSED light'],
    ...['PAID green', 'CLAWED BACK red', 'CLAWED BACK red', 'HELD amber', 'PENDING amber'],
  ]);
});
