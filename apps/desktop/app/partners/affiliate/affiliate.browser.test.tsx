// The affiliates' portal as it is used: what was typed and sent stays until something better has arrived.
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { AffiliateMe } from '#shared/service/partners/affiliates.ts';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { AffiliateDashboard } from './affiliate-dashboard.tsx';

/**
 * Mounts the whole dashboard in a browser and plays the service through a stubbed fetch. Two
 * variables are shared with that stub: answers says what a route returns, and sent collects the
 * bodies that went out. A test opens the page with a record, lets a request fail because its route
 * has no answer, then adds the answer and tries again. That way it shows both that nothing typed
 * is lost on failure and what changes on success.
 */
const contact = {
  type: 'ORGANIZATION' as const,
  programKind: 'DISTRIBUTOR' as const,
  orgName: 'Fiori',
  country: 'IT',
  address: 'Via Roma 1',
  contactEmail: 'c@fiori.test',
  contactPhone: '+39 02 1234',
  responsiblePerson: 'Chiara',
  taxIdEnd: '417',
};
/**
 * Both agreements and a signature are already in this record, so a form that took them over would
 * be ready to send at once. The first test relies on it not being so.
 */
const APPLICATION: AffiliateMe['application'] = {
  ...contact,
  id: 'a1',
  status: 'CHANGES_REQUESTED',
  reason: 'The license has expired',
  createdAt: '2026-12-01',
  agreedToTerms: true,
  declarationAgreed: true,
  signatureName: 'Chiara',
  hasLicense: true,
  businessLicenseName: 'old.pdf',
};
/**
 * With changes requested and no partner, the dashboard shows the form.
 */
const SENT_BACK: AffiliateMe = { application: APPLICATION, partner: null, figures: null };
/**
 * With both a partner and figures, the dashboard shows the partner's view instead, though the
 * application is still there.
 */
const PARTNER: AffiliateMe = {
  application: { ...APPLICATION, status: 'APPROVED' },
  partner: { ...contact, id: 'c', status: 'APPROVED', referralCode: 'FIORI-1' },
  figures: { signUps: 0, paying: 0, earned: [], paidOut: [], counts: {} },
};

/**
 * It is a function so that a poll reads the present toasts on each try.
 */
const told = () => currentNotices().toasts.map(({ message }) => message);
let sent: { route: string; body: Record<string, unknown> }[];
let answers: Record<string, () => Response | Promise<Response>>;

beforeEach(() => {
  sent = [];
  answers = {};
  // Toasts are kept outside the rendered tree, so those of an earlier test are dismissed by hand;
  // otherwise the exact comparisons below could fail.
  for (const { id } of currentNotices().toasts) dismissToast(id);
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit = {}) => {
    // Everything up to "/affiliate/" is cut, but the query stays: a GET of ".../affiliate/me"
    // becomes "GET me".
    const route = `${method} ${address.replace(/^.*\/affiliate\//, '')}`;
    // The body is recorded before the answer is looked up, so refused requests count as sent too.
    // A body that isn't JSON would make the call reject.
    if (body) sent.push({ route, body: JSON.parse(await new Response(body).text()) });
    // A route without an answer fails with status 500, and "Not now" is the text the tests then
    // expect in a toast.
    return answers[route]?.() ?? Response.json({ error: 'Not now' }, { status: 500 });
  });
  // Vitest runs the returned function after each test. The page is unmounted while fetch is still
  // the stub, and only then is the real one put back.
  return () => {
    cleanup();
    vi.unstubAllGlobals();
  };
});
const open = async (me: AffiliateMe) => {
  // Whatever else the page asks for on loading has to be in answers before open is called.
  answers['GET me'] = () => Response.json(me);
  await render(
    <I18nProvider>
      <AffiliateDashboard />
      <NoticeHost />
    </I18nProvider>,
  );
};
const license = (name: string, type = 'application/pdf') =>
  userEvent.upload(page.getByLabelText(/^Business license/), new File(['%PDF'], name, { type }));

test('an application that was sent back is signed anew, and keeps its license until the next one has arrived', async () => {
  await open(SENT_BACK);
  await expect.element(page.getByText('The license has expired')).toBeVisible();
  await license('photo.heic', 'image/heic');
  // The whole list is compared: had the picture been uploaded, the refusal "Not now" would stand
  // beside this message.
  await expect.poll(told).toEqual(['Choose a PDF, or a PNG or JPEG picture.']);
  await license('refused.pdf');
  await expect.poll(told).toContain('Not now');
  await expect.element(page.getByText(/old\.pdf/)).toBeVisible();
  // From here on an upload succeeds; the one before found no answer, and the old license stayed on
  // show.
  answers['POST upload-license'] = () => Response.json({ key: 'k1', name: 'new.pdf' });
  await license('new.pdf');
  await expect.element(page.getByText(/new\.pdf/)).toBeVisible();

  const send = page.getByRole('button', { name: 'Send it again' });
  // The license is there, but the two agreements and the signature have to be given again.
  await expect.element(send).toBeDisabled();
  await page.getByRole('checkbox').first().click();
  await page.getByRole('checkbox').last().click();
  const signature = page.getByRole('textbox', { name: 'Type your full name as signature' });
  await signature.fill('Chiara Rossi');
  // The uploads above were recorded as well. Emptying the list lets the next comparison demand
  // exactly one entry, so a repeated request would fail it.
  sent = [];
  await userEvent.keyboard('{Enter}');
  await expect
    .poll(() => sent)
    .toMatchObject([
      {
        route: 'POST apply',
        body: {
          applicationId: 'a1',
          programKind: 'DISTRIBUTOR',
          businessLicenseKey: 'k1',
          contactPhone: '+39 02 1234',
        },
      },
    ]);
  // The application was refused, so the button must work again and the signature must still be
  // there.
  await expect.element(send).toBeEnabled();
  await expect.element(signature).toHaveValue('Chiara Rossi');

  answers['POST apply'] = () => new Response(null, { status: 204 });
  // Both answers are set before the click, since a successful send makes the dashboard read the
  // record again at once.
  answers['GET me'] = () => Response.json({ ...SENT_BACK, application: { ...APPLICATION, status: 'PENDING' } });
  await send.click();
  await expect.element(page.getByRole('heading', { name: 'Your application has arrived' })).toBeVisible();
  expect(told()).toContain('Your application is sent again.');
  // The form is gone: the keyboard goes on with what stands in its place.
  expect(document.activeElement!.textContent).toMatch(/^Your application has arrived/);
});

test('a saved profile has no tax number in it any more, and one that can’t be right isn’t sent', async () => {
  await open(PARTNER);
  await expect.element(page.getByText('FIORI-1')).toBeVisible();
  // They weren't answered.
  expect(page.getByText('Versions of the terms').elements()).toEqual([]);
  // The versions of the terms had no answer either, but that failure raises no toast.
  expect(told()).toEqual([]);
  const [email, taxId] = [page.getByLabelText('Email'), page.getByLabelText('New tax number')];
  await taxId.fill('IT 2');
  await email.fill('c@fiori');
  await userEvent.keyboard('{Enter}');
  await expect.poll(told).toEqual(['This email address can’t be right.']);
  // The address without a full domain was stopped in the page, before any request.
  expect(sent).toEqual([]);
  await email.fill('new@fiori.test');
  await userEvent.keyboard('{Enter}');
  await expect.poll(told).toContain('Not now');
  await expect.element(taxId).toHaveValue('IT 2');
  answers['PATCH me'] = () => new Response(null, { status: 204 });
  // Set before the next Enter: the saved profile is read back, and the new email shows that it
  // was.
  answers['GET me'] = () =>
    Response.json({ ...PARTNER, partner: { ...PARTNER.partner, contactEmail: 'new@fiori.test' } });
  await userEvent.keyboard('{Enter}');
  await expect.element(taxId).toHaveValue('');
  await expect.element(email).toHaveValue('new@fiori.test');
  // The last entry is taken because the refused attempt was recorded before it.
  expect(sent.at(-1)!.body).toMatchObject({ taxId: 'IT 2', contactEmail: 'new@fiori.test', orgName: 'Fiori' });
});

test('the versions of the terms are those of the programme', async () => {
  const versions = [{ version: 2, isCurrent: true, effectiveDate: '2026-09-01', summary: 'News' }];
  // The query is part of the key, so a request for the other programme would find no answer and
  // the versions wouldn't appear.
  answers['GET terms/versions?programKind=DISTRIBUTOR'] = () => Response.json({ versions });
  await open(PARTNER);
  await expect.element(page.getByText(/from Sep 1, 2026 · News/)).toBeVisible();
  const address = page.getByRole('link', { name: 'Read as PDF' }).element().getAttribute('href');
  expect(address).toMatch(/\/affiliate\/terms\/2\/pdf\?programKind=DISTRIBUTOR$/);
});
