// What contractors have typed and sent, when the service refuses it, answers late, or is asked anew.
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { ContractorMe, ContractorTask, TaskFile } from '#shared/service/partners/contractors.ts';
import { I18nProvider } from '../../core/words/provider.tsx';
import { ContractorDashboard } from './contractor-dashboard.tsx';

const FILM: TaskFile = { key: 'f', name: 'First.mp4', kind: 'video', contentType: 'video/mp4' };
/**
 * The task that the pretended service starts with: under way, with one file and no links. It
 * starts now, so its 14 days aren't over whenever the tests run. Tests spread it into new objects
 * and never change it in place, as it is shared between them.
 */
const TASK: ContractorTask = {
  id: 'a',
  jobId: 'j',
  jobTitle: 'Films',
  seq: 1,
  status: 'WORKING',
  payAmountCents: 1999,
  currency: 'USD',
  jobCompletionDays: 14,
  startedAt: new Date().toISOString(),
  resultUrls: [],
  postUrls: [],
  resultUploads: [FILM],
  comments: [],
  goal: '',
};
const INFO = { accountName: 'Ben', accountEmail: '', accountPhone: '', note: '' };
/**
 * Somebody who works here and has no application. Tests that need a stranger or a former
 * contractor replace the contractor in a copy.
 */
const ME: ContractorMe = {
  application: null,
  contractor: {
    id: 'ben',
    displayName: 'Ben',
    status: 'ACTIVE',
    contactEmail: 'ben@a.test',
    contactPhone: '1',
    address: 'Here',
    occupation: 'Films',
    portfolioUrls: [],
    payoutInfo: INFO,
    payoutQr: null,
  },
  figures: { underWay: [], waiting: [], approved: [], paid: [] },
  terms: { version: 1, effectiveDate: '2026-01-01', text: 'Terms' },
};

/**
 * What the pretended service holds at the moment. Assigning to one of these in the middle of a
 * test plays a change from elsewhere, such as a phone: the page learns of it when it next asks.
 */
let me: ContractorMe;
let task: ContractorTask;
/** By "METHOD /path" below "/contractor"; everything else is done. */
let answers: Record<string, () => Response | Promise<Response>>;
/**
 * Each request other than a GET, in order, whether it was refused or not. The array itself is
 * kept, so it is emptied through its length.
 */
const sent: [route: string, body: unknown][] = [];

// This resets the service's side alone. What was typed into a draft isn't touched here.
beforeEach(() => {
  [me, task, answers] = [ME, TASK, {}];
  sent.length = 0;
  // A request is recorded first, then a test's own answer is taken, then the usual ones. The
  // closing 204 changes nothing in `me` or `task`, so a test that wants a saved value to come back
  // has to assign it.
  vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit = {}) => {
    const route = `${method} ${new URL(address, location.href).pathname.replace('/api/v1/contractor', '')}`;
    // Going through a Response reads the body whatever form it was given in. It has to be JSON: an
    // empty body makes JSON.parse throw, and the request then fails.
    if (method !== 'GET') sent.push([route, JSON.parse(await new Response(body).text())]);
    if (answers[route]) return answers[route]();
    if (route === 'GET /me') return Response.json(me);
    if (route === 'GET /jobs') return Response.json({ jobs: [] });
    if (route === 'GET /tasks') return Response.json({ tasks: [task] });
    return new Response(null, { status: 204 });
  });
});
// The page is taken down while the pretended fetch is still in place, so nothing that it does on
// its way out reaches the real one.
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

/**
 * The address is set before rendering, because the first render already reads its route from it.
 */
const open = async (address: string): Promise<void> => {
  history.replaceState(null, '', address);
  await render(<ContractorDashboard />, { wrapper: I18nProvider });
};
/**
 * Returns a function and not a Response, since a body can be read just once and an answer may be
 * asked for several times.
 */
const refused = (message: string) => () => Response.json({ message }, { status: 409 });
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('typed links outlive a refused step, another list and the next answer, and go with the next try', async () => {
  await open('/contractor/tasks/a');
  await page.getByLabelText('Links to your work').fill('a.test/film');
  // The refusal leaves the task as WORKING, so the same button can be tried again further down.
  answers['POST /tasks/a/done'] = refused('Not now');
  await button('Send for approval').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Not now');
  await page.getByRole('tab', { name: 'Open jobs' }).click();
  // The arrow key moves from the open jobs back to the tasks, which tests the tabs' keyboard use
  // on the way. The task is then opened anew, and its field has to be filled from the draft.
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(page.getByRole('tab', { name: 'Tasks' })).toHaveFocus();
  await button('Task 1').click();
  await expect.element(page.getByLabelText('Links to your work')).toHaveValue('a.test/film');
  // The second try is accepted, and the service's task changes before the answer goes out. What
  // the page asks for afterwards therefore has the link and the new status.
  answers['POST /tasks/a/done'] = () => {
    task = { ...TASK, status: 'DONE', resultUrls: ['https://a.test/film'] };
    return new Response(null, { status: 204 });
  };
  await button('Send for approval').click();
  await expect.element(page.getByRole('link', { name: 'https://a.test/film' })).toBeVisible();
  // The button goes because the task is now DONE, which shows that the page has taken over the new
  // status.
  await expect.element(button('Send for approval')).not.toBeInTheDocument();
  expect(sent.at(-1)).toEqual(['POST /tasks/a/done', { resultUrls: ['https://a.test/film'], postUrls: [] }]);
});

test('a text that is no link is sent by nobody; a task that has moved on in another window is shown as it is', async () => {
  await open('/contractor/tasks/a');
  const field = page.getByLabelText('Links to your work');
  await field.fill('my film');
  await button('Save').click();
  await expect.element(page.getByText(/isn’t the address of a page/)).toBeVisible();
  // Nothing was recorded, not even a refused request: the text was turned down before the service
  // was asked.
  expect(sent).toEqual([]);
  await field.fill('b.test');
  // The task is finished elsewhere while this page still shows it as WORKING. The save is refused,
  // and the page has to show both the reason and the task as it now is, with the other window's
  // link and without the field.
  task = { ...TASK, status: 'DONE', resultUrls: ['https://a.test/'] };
  answers['PATCH /tasks/a/result'] = refused('This task has been sent');
  await button('Save').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('This task has been sent');
  await expect.element(page.getByRole('link', { name: 'https://a.test/' })).toBeVisible();
  await expect.element(field).not.toBeInTheDocument();
});

test('a refused comment stays, and so does what is written while one is on its way', async () => {
  await open('/contractor/tasks/a');
  const field = page.getByLabelText('Write to us about this task');
  await field.fill('Hello');
  answers['POST /tasks/a/comments'] = refused('Too late');
  await button('Comment').click();
  await expect.element(page.getByText('Too late')).toBeVisible();
  await expect.element(field).toHaveValue('Hello');
  // This answer is held back until the test resolves it, so there is time to type while the
  // comment is being sent.
  const late = Promise.withResolvers<Response>();
  answers['POST /tasks/a/comments'] = () => late.promise;
  await button('Comment').click();
  await field.fill('Hello again');
  late.resolve(new Response(null, { status: 204 }));
  // Waiting until the button is no longer busy makes sure that the late answer has been dealt
  // with. Checked earlier, the text would be there in any case.
  await expect.element(button('Comment')).not.toHaveAttribute('aria-busy');
  await expect.element(field).toHaveValue('Hello again');
  // Unsent text would otherwise be left over for the next test that opens the same task.
  await field.fill('');
});

test('a refused list of files goes back to what the service has, and says why', async () => {
  await open('/contractor/tasks/a');
  answers['PATCH /tasks/a/result'] = refused('This task has been sent');
  // Removing the one file sends an empty list. As that is refused, the file has to be shown again,
  // because the service still has it.
  await button('Remove First.mp4').click();
  await expect.element(page.getByText('This task has been sent')).toBeVisible();
  await expect.element(page.getByRole('link', { name: '▶ First.mp4' })).toBeVisible();
  expect(sent.at(-1)).toEqual(['PATCH /tasks/a/result', { resultUploads: [] }]);
});

test('what has come from a phone meanwhile stays, whatever is saved here', async () => {
  await open('/contractor/tasks/a');
  await page.getByLabelText('Links to your work').fill('b.test');
  const phone = { resultUrls: ['https://phone.test/'], postUrls: ['https://post.test/'] };
  const film = { ...FILM, key: 'phone' };
  // The phone's links and its second file arrive after the page was drawn, so the page saves
  // without having shown them.
  task = { ...TASK, ...phone, resultUploads: [FILM, film] };
  const save = 'PATCH /tasks/a/result';
  await button('Save').click();
  // The service's links come first and the one typed here is added after them. Sending just what
  // the page knew would have dropped the phone's link.
  const resultUrls = ['https://phone.test/', 'https://b.test/'];
  await expect.poll(() => sent).toEqual([[save, { ...phone, resultUrls, resultUploads: [FILM, film] }]]);
  // The last button belongs to the phone's file. Once it is there and enabled, the save is over
  // and the new list is shown.
  await expect.element(button('Remove First.mp4').last()).toBeEnabled();
  // A third file arrives before the first is removed. The request has to hold the keys "phone" and
  // "next": the current list less the one that was removed, not the list that was on the page.
  task = { ...TASK, resultUploads: [FILM, film, { ...film, key: 'next' }] };
  await button('Remove First.mp4').first().click();
  await expect.poll(() => sent.at(-1)).toEqual([save, { resultUploads: task.resultUploads.slice(1) }]);
});

test('a link from a phone stays beside one that was added here, also when this page hears of it before it is saved', async () => {
  await open('/contractor/tasks/a');
  await page.getByLabelText('Links to your work').fill('b.test');
  // Enter adds the link to the list without saving it, unlike the test before, where it was still
  // in the field.
  await userEvent.keyboard('{Enter}');
  const own = page.getByRole('link', { name: 'https://b.test/' });
  await expect.element(own).toBeVisible();
  task = { ...TASK, resultUrls: ['https://phone.test/'] };
  await page.getByLabelText('Write to us about this task').fill('Hello');
  // Sending a comment makes the page ask for the task again, and so it hears of the phone's link
  // while its own is still unsaved.
  await button('Comment').click();
  await expect.element(page.getByRole('link', { name: 'https://phone.test/' })).toBeVisible();
  await button('Save').click();
  // The link that was added here comes first this time, since it was in the list before the
  // phone's was heard of.
  const links = { resultUrls: ['https://b.test/', 'https://phone.test/'], postUrls: [] };
  const saved = ['PATCH /tasks/a/result', { ...links, resultUploads: [FILM] }];
  await expect.poll(() => sent.at(-1)).toEqual(saved);
  // The pretended service didn't keep the save, so its task still has just the phone's link. That
  // the own link vanishes shows that the draft was dropped after saving.
  await expect.element(own).not.toBeInTheDocument();
});

test('links that were added before the program was updated are still there after it', async () => {
  // The older form of a draft: the links are a plain list under "resultUrls", beside the note.
  sessionStorage.setItem('lx_unsent:tasks', '{"a":{"resultUrls":["https://b.test/"],"note":"Hello"}}');
  onTestFinished(() => sessionStorage.removeItem('lx_unsent:tasks'));
  // The added query makes this another module address, so the module runs again and reads the
  // storage as it would after a reload. A plain import would give the one that is already loaded.
  const reloaded = new URL('./tasks/task-drafts.ts?again', import.meta.url).href;
  await import(/* @vite-ignore */ reloaded);
  // The list moves under `results`, with an empty `seen` beside it, and the note is kept as it
  // was.
  expect(JSON.parse(sessionStorage.getItem('lx_unsent:tasks')!)).toEqual({
    a: { results: { urls: ['https://b.test/'], seen: [] }, note: 'Hello' },
  });
});

test('saving an address brings no older account back that was changed on a phone', async () => {
  await open('/contractor/profile');
  await page.getByLabelText('Address').fill('There');
  await page.getByLabelText('Anything else').fill('By transfer');
  // The account changes after the form was filled, so the form still shows "Ben" when it is saved.
  me = { ...ME, contractor: { ...ME.contractor!, payoutInfo: { ...INFO, accountName: 'New account' } } };
  await button('Save').click();
  await expect.poll(() => sent.length).toBe(1);
  // The account name comes from the service and the note from the form: each field is taken from
  // where it was changed last.
  const payoutInfo = { ...INFO, accountName: 'New account', note: 'By transfer' };
  expect(sent[0]).toEqual(['PATCH /me', expect.objectContaining({ address: 'There', payoutInfo })]);
  await expect.element(page.getByLabelText('Name on the account')).toHaveValue('New account');
});

test('an account that was changed on a phone stays, also when this page hears of it before a note is saved', async () => {
  await open('/contractor/profile');
  await page.getByLabelText('Anything else').fill('By transfer');
  me = { ...ME, contractor: { ...ME.contractor!, payoutInfo: { ...INFO, accountName: 'New account' } } };
  // pushState fires no popstate of its own, so the event is sent by hand for the page to notice
  // the new address.
  history.pushState(null, '', '/contractor/tasks/a');
  window.dispatchEvent(new PopStateEvent('popstate'));
  await page.getByLabelText('Write to us about this task').fill('Hello');
  // The comment is a means here: it makes the page ask for the own record again while the note is
  // unsaved.
  await button('Comment').click();
  await page.getByRole('link', { name: 'Your profile' }).click();
  await expect.element(page.getByLabelText('Name on the account')).toHaveValue('New account');
  await button('Save').click();
  const payoutInfo = { ...INFO, accountName: 'New account', note: 'By transfer' };
  await expect.poll(() => sent.at(-1)).toEqual(['PATCH /me', expect.objectContaining({ payoutInfo })]);
  // The service didn't keep the note, so an empty field means that the draft was dropped after
  // saving.
  await expect.element(page.getByLabelText('Anything else')).toHaveValue('');
});

test('a file that is still on its way when another task is opened isn’t lost to the next one', async () => {
  await open('/contractor/tasks/a');
  const sending = Promise.withResolvers<Response>();
  answers['POST /upload'] = () => sending.promise;
  const pick = () => page.getByLabelText('Add files');
  await userEvent.upload(pick(), new File(['x'], 'second.png', { type: 'image/png' }));
  // Two clicks leave the task open again, now with the upload begun before them still running. The
  // field and the button must still know of it.
  await button('Task 1').click();
  await button('Task 1').click();
  await expect.element(page.getByLabelText('Sending…')).toBeDisabled();
  await expect.element(button('Send for approval')).toHaveAttribute('aria-busy', 'true');
  // The request is recorded before its answer is made, so the last entry is this very request. Its
  // list becomes what the service has.
  answers['PATCH /tasks/a/result'] = () => {
    task = { ...TASK, resultUploads: (sent.at(-1)![1] as ContractorTask).resultUploads };
    return new Response(null, { status: 204 });
  };
  sending.resolve(Response.json({ key: 's', name: 'second.png' }));
  await expect.element(button('Remove second.png')).toBeVisible();
  answers['POST /upload'] = () => Response.json({ key: 't', name: 'third.png' });
  await userEvent.upload(pick(), new File(['x'], 'third.png', { type: 'image/png' }));
  // The third file joins the second instead of replacing it: "f" was there, "s" came late, "t"
  // last.
  await expect.poll(() => task.resultUploads.map(({ key }) => key)).toEqual(['f', 's', 't']);
});

test('a paper that is too large isn’t sent; what was typed stays while somebody looks at a job', async () => {
  // Without a contractor in the record the page shows the applicant's side.
  me = { ...ME, contractor: null, figures: null };
  await open('/contractor/apply');
  const occupation = page.getByRole('textbox', { name: 'Current occupation' });
  await occupation.fill('Florist');
  const input = page.getByRole('button', { name: /ID or business license/ }).element() as HTMLInputElement;
  const picked = new DataTransfer();
  // One byte more than 10 MB, that is 10,485,761 bytes, so the limit itself is tested.
  picked.items.add(new File([new Uint8Array(10 * 1024 * 1024 + 1)], 'card.png'));
  input.files = picked.files;
  // Setting the files from a script fires no event, so the change has to be announced by hand.
  input.dispatchEvent(new Event('change', { bubbles: true }));
  await expect.element(page.getByText('That file is larger than 10 MB.')).toBeVisible();
  history.pushState(null, '', '/contractor/jobs');
  window.dispatchEvent(new PopStateEvent('popstate'));
  await page.getByRole('link', { name: 'Apply without a job' }).click();
  await expect.element(occupation).toHaveValue('Florist');
  await button('A business').click();
  // Occupation and business description are one entry of the draft under two labels, so the text
  // carries over when the type changes.
  await expect.element(page.getByRole('textbox', { name: 'Business description' })).toHaveValue('Florist');
  await button('Send the application').click();
  await expect.element(page.getByRole('alert').getByRole('listitem').first()).toHaveTextContent('Company name');
  // Neither the paper nor the application was sent: both were stopped on the page.
  expect(sent).toEqual([]);
});

test('somebody who no longer works here reads everything, and changes nothing', async () => {
  // A revoked contractor is still in the record, so the workplace is shown and not the applicant's
  // side.
  me = { ...ME, contractor: { ...ME.contractor!, status: 'REVOKED' } };
  await open('/contractor/tasks/a');
  await expect.element(page.getByText('You no longer work with us.')).toBeVisible();
  await expect.element(page.getByRole('link', { name: '▶ First.mp4' })).toBeVisible();
  // These come after the checks for what is visible. On a page that hasn't loaded yet, each button
  // would be missing anyway.
  for (const name of ['Send for approval', 'Save', 'Comment', 'Files Add files'])
    await expect.element(button(name)).not.toBeInTheDocument();
  await page.getByRole('link', { name: 'Your profile' }).click();
  await expect.element(page.getByLabelText('Email', { exact: true })).toBeDisabled();
});
