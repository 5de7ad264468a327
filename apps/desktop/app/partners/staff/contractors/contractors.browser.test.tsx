// The staff's section as it is used: what was written stays with its task, and nobody pays what isn't shown.
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { OpenedTask, TaskRowForStaff } from '#shared/service/partners/contractor-staff.ts';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { currentNotices, dismissToast } from '../../../core/kit/notices/notices.ts';
import { I18nProvider } from '../../../core/words/provider.tsx';
import { followed } from '../list/staff-list.tsx';
import SysAdminContractors from './contractors-section.tsx';

/**
 * Drives the whole contractors' section in a browser, with fetch replaced by a stub. A test puts
 * its replies into answers, by path, and reads from sent what the section has written; a request
 * without a reply of its own gets the sample tasks. Both are emptied and the section is rendered
 * anew before each test. What staff are told is read from the toasts through told.
 */
const row = (id: string, status: TaskRowForStaff['status']): TaskRowForStaff => ({
  id,
  status,
  jobId: 'films',
  jobTitle: 'Films',
  seq: Number(id),
  payAmountCents: 1999,
  currency: 'USD',
  startedAt: null,
  contractorId: 'ben',
  contractorName: 'Ben Okafor',
  commentCount: 0,
});
/**
 * Two are approved and one is done. At 1999 cents each the approved ones make the $39.98 that is
 * expected below.
 */
const TASKS = [row('1', 'APPROVED'), row('2', 'APPROVED'), row('3', 'DONE')];
/**
 * For an id that isn't in TASKS, find gives undefined, and spreading that adds nothing.
 */
const opened = (id: string): Partial<OpenedTask> => ({
  ...TASKS.find((task) => task.id === id),
  goal: '',
  jobCompletionDays: 7,
  resultUrls: [],
  postUrls: [],
  resultUploads: [],
  comments: [],
  payoutInfo: { accountName: 'Ben', accountEmail: '', accountPhone: '', note: '' },
  payoutQr: null,
  paymentReference: null,
});

/**
 * A function, because expect.poll calls it repeatedly and needs the toasts of that moment.
 */
const told = () => currentNotices().toasts.map(({ message }) => message);
let sent: { route: string; body: Record<string, unknown> }[];
/**
 * Functions instead of ready replies, since the body of a Response can be read only once and a
 * path may be asked for several times.
 */
let answers: Record<string, () => Response | Promise<Response>>;

beforeEach(async () => {
  sent = [];
  answers = {};
  // Wide enough for a list with what is opened beside it.
  await page.viewport(1400, 900);
  // Puts the address back, so that no query from an earlier test remains.
  history.replaceState(null, '', '/sys-admin/contractors');
  // Toasts are kept outside the rendered tree. Those of an earlier test would spoil the exact
  // comparisons of told.
  for (const { id } of currentNotices().toasts) dismissToast(id);
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    // Cuts off everything up to the section's own part: '/sys-admin/contractors/tasks/1' becomes
    // 'tasks/1'. The query stays, so 'tasks?status=DONE&page=1' is a key of its own.
    const path = address.replace(/^.*\/(?:sys-admin\/contractors|contractor)\//, '');
    // Noted before a reply is looked up, so refused writes count too. Response reads the body as
    // text whatever form it was given in.
    if (method !== 'GET') sent.push({ route: path, body: JSON.parse(await new Response(body).text()) });
    // Takes only the path of a single task: 'tasks/3' gives '3', while 'tasks/3/approve' doesn't
    // match and leaves id undefined.
    const [, id] = /^tasks\/(\d)$/.exec(path) ?? [];
    if (answers[path]) return answers[path]();
    return Response.json(id ? opened(id) : { items: TASKS, total: 3 });
  });
  await render(
    <I18nProvider>
      <SysAdminContractors />
      <NoticeHost />
    </I18nProvider>,
  );
  // Vitest runs a function that beforeEach returns once the test is over.
  return () => {
    cleanup();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  };
});

const open = (seq: number) => page.getByRole('button', { name: `Films · ${seq}`, exact: false }).click();
/**
 * A locator searches anew at each use, so this one serves whichever task is open.
 */
const comment = page.getByRole('textbox', { name: 'Comment' });
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

test('comment, files and reference stay with their task, however late a file arrives', async () => {
  // Settled by hand, so that the first upload is still under way when another task is opened.
  const upload = Promise.withResolvers<Response>();
  answers.upload = () => upload.promise;
  await open(1);
  await comment.fill('For the first');
  await page.getByRole('textbox', { name: 'Payment reference' }).fill('B-7');
  const six = Array.from({ length: 6 }, (_, at) => new File(['x'], `${at}.png`, { type: 'image/png' }));
  await userEvent.upload(page.getByLabelText('Attach files'), six);
  await open(2);
  await expect.element(comment).toHaveValue('');
  await expect.element(page.getByRole('textbox', { name: 'Payment reference' })).toHaveValue('');
  // Replaced before the first upload is let go, so the files after it each get a fresh Response.
  // Their keys are the number of writes so far: 2, 3 and 4.
  answers.upload = () => Response.json({ key: String(sent.length), name: 'x' });
  upload.resolve(Response.json({ key: '0', name: 'x' }));
  // Six files were chosen, but only four are sent.
  await expect.poll(() => sent.length).toBe(4);
  // The second task is open now, and the files that have just arrived belong to the first.
  expect(page.getByRole('button', { name: /^Remove/ }).elements()).toHaveLength(0);

  await open(1);
  await expect.element(comment).toHaveValue('For the first');
  await expect.poll(() => page.getByRole('button', { name: /^Remove/ }).elements().length).toBe(4);
  // First a refusal, which must leave the text in its field; then a success, which empties it.
  answers['tasks/1/comments'] = () => Response.json({ error: 'Not now' }, { status: 500 });
  await press('Comment');
  await expect.poll(told).toEqual(['Not now']);
  await expect.element(comment).toHaveValue('For the first');
  answers['tasks/1/comments'] = () => new Response(null, { status: 204 });
  await press('Comment');
  await expect.element(comment).toHaveValue('');
  expect(sent.at(-1)!.body).toMatchObject({ body: 'For the first', attachments: { length: 4 } });
  // A preview is of use only to the page, so none may go out with the attachments.
  expect(sent.at(-1)!.body.attachments).not.toContainEqual(
    expect.objectContaining({ preview: expect.anything() }),
  );
});

test('whatever is chosen is paid, and another filter chooses nothing', async () => {
  // Two paid and one skipped is what becomes 'Paid 2. Skipped 1 not in APPROVED.' further down.
  answers['tasks/bulk-paid'] = () => Response.json({ paid: 2, skipped: ['3'] });
  await press('Select all shown');
  // The stub gives the same three tasks for this filter. The boxes are still there, then, and are
  // unchecked because the filter changed, not because their rows went away.
  await page.getByRole('combobox', { name: 'Status' }).selectOptions('DONE');
  await expect.element(page.getByRole('checkbox').first()).not.toBeChecked();
  expect(page.getByRole('button', { name: 'Mark paid' }).elements()).toHaveLength(0);

  await press('Select all shown');
  // All three are chosen, but only the approved ones count towards the sum: 2 × $19.99 = $39.98.
  await expect.element(page.getByText('3 tasks, 2 approved: $39.98')).toBeVisible();
  await press('Mark paid');
  await expect.poll(told).toEqual(['Enter a payment reference first']);
  // fill enters the text as it stands, so {Enter} is here a part of the reference and no key. The
  // blank in front is trimmed before sending.
  await page.getByRole('textbox', { name: 'Payment reference' }).fill(' B-7 {Enter}');
  // This is the key itself. It brings up the dialog in which the payment is confirmed.
  await userEvent.keyboard('{Enter}');
  await page.getByRole('dialog').getByRole('button', { name: 'Mark paid' }).click();
  await expect.poll(told).toContain('Paid 2. Skipped 1 not in APPROVED.');
  // Compares the whole list of writes: the press without a reference sent nothing, and the
  // confirmed one sent just one request. The task that isn't approved goes along, and the reply
  // names it as skipped.
  expect(sent.map(({ body }) => body)).toEqual([{ taskIds: ['1', '2', '3'], paymentReference: 'B-7 {Enter}' }]);
  await expect.element(page.getByRole('checkbox').first()).not.toBeChecked();
});

test('what a colleague has paid meanwhile is shown as paid, also beside what is chosen', async () => {
  // Has the list read again after 50 ms, so that a colleague's change arrives while the test
  // waits.
  vi.spyOn(followed, 'againMs').mockReturnValue(50);
  let items = TASKS;
  // Reads items at each request, so giving the variable another value is enough to change the next
  // reply.
  answers['tasks?status=DONE&page=1'] = () => Response.json({ items, total: 3 });
  await page.getByRole('combobox', { name: 'Status' }).selectOptions('DONE');
  await press('Select all shown');
  await expect.element(page.getByText('3 tasks, 2 approved: $39.98')).toBeVisible();
  // Task 1 stays chosen but is no longer approved: still three tasks, and the sum falls from 2 ×
  // $19.99 to $19.99.
  items = [row('1', 'PAID'), ...TASKS.slice(1)];
  await expect.element(page.getByText('3 tasks, 1 approved: $19.99')).toBeVisible();
});

test('rows keep their places under the pointer, whatever colleagues add or decide', async () => {
  vi.spyOn(followed, 'againMs').mockReturnValue(50);
  let items = TASKS;
  answers['tasks?status=DONE&page=1'] = () => Response.json({ items, total: items.length });
  // Gives each row's title in the order on the page, with ' gone' added when the row is inert.
  const shown = () =>
    page
      .getByRole('listitem')
      .elements()
      .map((one) => `${one.querySelector('strong')!.textContent}${(one as HTMLElement).inert ? ' gone' : ''}`);
  await page.getByRole('combobox', { name: 'Status' }).selectOptions('DONE');
  // With the pointer on a row, the list has to hold still.
  await page.getByRole('checkbox').nth(1).hover();
  items = [row('9', 'DONE'), TASKS[1]!, TASKS[2]!];
  // Task 1 is missing from the reply, yet keeps its place as an inert row, and the new task 9 goes
  // to the end although the reply has it first.
  await expect.poll(shown).toEqual(['Films · 1 gone', 'Films · 2', 'Films · 3', 'Films · 9']);
  // Once the pointer has left the list, the rows take the order of the reply and the inert one
  // goes.
  await page.getByRole('combobox', { name: 'Status' }).hover();
  await expect.poll(shown).toEqual(['Films · 9', 'Films · 2', 'Films · 3']);
});

test('what has to change is said, and a refused reason can be sent again', async () => {
  const one = { id: 'a', name: 'Dana Novak', status: 'PENDING', country: 'CZ', occupation: 'Editor' };
  const more = {
    portfolioUrls: [],
    payoutInfo: {},
    idDocument: null,
    payoutQr: null,
    contactEmail: 'd@x.test',
  };
  answers['applications?page=1'] = () => Response.json({ items: [one], total: 1 });
  answers['applications/a'] = () => Response.json({ ...one, ...more });
  answers['applications/a/request-changes'] = () => Response.json({ message: 'Later' }, { status: 503 });
  await press('Applications');
  await page.getByRole('button', { name: 'Dana Novak', exact: false }).click();
  await press('Request changes');
  // Enter with an empty reason: staff are told to write one, and nothing is sent.
  await userEvent.keyboard('{Enter}');
  await expect.poll(told).toEqual(['Say what needs to change — that message is all they get']);
  await userEvent.keyboard('A sharper card{Enter}');
  await expect.poll(told).toContain('Later');
  const reason = page.getByPlaceholder('What needs to change?');
  await expect.element(reason).toHaveValue('A sharper card');
  // Closing and opening again must not lose the reason, as it was refused and never arrived.
  await press('Close');
  await page.getByRole('button', { name: 'Dana Novak', exact: false }).click();
  await expect.element(reason).toHaveValue('A sharper card');
  answers['applications/a/request-changes'] = () => new Response(null, { status: 204 });
  await press('Send back');
  await expect.poll(told).toContain('Done.');
  await expect.poll(() => reason.elements().length).toBe(0);

  await press('Decline');
  // Escape drops the reason that was begun, but the application itself stays open.
  await userEvent.keyboard('No{Escape}');
  await expect.element(page.getByRole('region', { name: 'Application' })).toBeVisible();

  // Somebody else was quicker.
  answers['applications/a/approve'] = () => Response.json({ message: 'Decided already' }, { status: 409 });
  // What the next read finds after the refusal: the application is decided, so the Approve button
  // has to go.
  answers['applications/a'] = () => Response.json({ ...one, ...more, status: 'DECLINED' });
  await press('Approve');
  await expect.poll(told).toContain('Decided already');
  await expect.poll(() => page.getByRole('button', { name: 'Approve' }).elements().length).toBe(0);
  const reasons = sent.map(({ body }) => body.reason);
  // The refused reason, the same one sent again, and the approval with an empty reason. Neither
  // the empty attempt nor the abandoned 'No' was sent.
  expect(reasons).toEqual(['A sharper card', 'A sharper card', '']);
});

test('a second press doesn’t reopen a task that was just approved', async () => {
  await open(3);
  const approve = page.getByRole('button', { name: 'Approve', exact: true });
  await expect.element(approve).toBeVisible();
  // Changes the reply for the task at the moment of approval, so that the next read shows it as
  // APPROVED.
  answers['tasks/3/approve'] = () => {
    answers['tasks/3'] = () => Response.json({ ...opened('3'), status: 'APPROVED' });
    return new Response(null, { status: 204 });
  };
  await approve.click();
  await expect.element(page.getByRole('button', { name: 'Mark paid' })).toBeVisible();
  // force clicks without waiting for the button to be ready for it, as a hasty second press would.
  await approve.click({ force: true });
  // Only the approval itself was sent; the second press wrote nothing.
  expect(sent).toHaveLength(1);
});

test('a job’s text that was typed and left brings back no older pay', async () => {
  vi.spyOn(followed, 'againMs').mockReturnValue(50);
  const job = {
    id: 'films',
    title: 'Films',
    description: '',
    status: 'OPEN',
    currency: 'USD',
    contractorIds: [],
    deliverableCount: 1,
    payPerTaskCents: 1999,
    maxContractors: 2,
    completionDays: 7,
  };
  answers['jobs?page=1'] = () => Response.json({ items: [job], total: 1 });
  await press('Jobs');
  await press('Edit');
  await page.getByRole('textbox', { name: 'Description' }).fill('For spring');
  // Leaves the form without saving. The description that was typed is expected to be there again
  // later.
  await userEvent.keyboard('{Escape}');
  // The pay rises from 1999 to 2500 cents while the form is closed.
  answers['jobs?status=OPEN&page=1'] = () =>
    Response.json({ items: [{ ...job, payPerTaskCents: 2500 }], total: 1 });
  await page.getByRole('combobox', { name: 'Status' }).selectOptions('OPEN');
  await expect.element(page.getByText(/\$25\.00 a task/)).toBeVisible();
  await press('Edit');
  await press('Save');
  // What was typed comes from the earlier visit, but the pay from the latest read. If the whole
  // form were kept, saving would put 1999 back.
  await expect
    .poll(() => sent.at(-1)!.body)
    .toMatchObject({ description: 'For spring', payPerTaskCents: 2500 });

  // A colleague raises it while the form is open.
  await press('Edit');
  await page.getByRole('textbox', { name: 'Description' }).fill('For summer');
  // This time the pay rises while the form is open, and saving must still send the new 3000 and
  // not the 2500 that the form was opened with.
  answers['jobs?status=OPEN&page=1'] = () =>
    Response.json({ items: [{ ...job, payPerTaskCents: 3000 }], total: 1 });
  // Waits until the new pay has arrived, since saving before that would prove nothing. Being in
  // the document is enough here, as the form is still open.
  await expect.element(page.getByText(/\$30\.00 a task/)).toBeInTheDocument();
  await press('Save');
  await expect
    .poll(() => sent.at(-1)!.body)
    .toMatchObject({ description: 'For summer', payPerTaskCents: 3000 });
});

test('what was written to a contractor outlives a dialog that was closed by mistake, until it is sent', async () => {
  const ben = {
    id: 'ben',
    displayName: 'Ben Okafor',
    status: 'ACTIVE',
    taskCount: 0,
    doneCount: 0,
    owed: [],
    paid: [],
  };
  const job = {
    id: 'films',
    title: 'Films',
    deliverableCount: 1,
    payTotalCents: 1999,
    maxContractors: 2,
    contractorIds: [],
  };
  answers['contractors?page=1'] = () => Response.json({ items: [ben], total: 1 });
  answers['jobs?page=1'] = () => Response.json({ items: [job], total: 1 });
  // The numbers in this reply are what the toast 'Created 1 task across 1 job.' is made of.
  answers['jobs/assign-many'] = () => Response.json({ totalTasks: 1, assigned: 1, results: [{ id: 'films' }] });
  const goal = page.getByRole('textbox');
  await press('Contractors');
  await press('Assign jobs');
  await goal.fill('For spring');
  // Closes the dialog without sending; opened again, it has to show the same text.
  await userEvent.keyboard('{Escape}');
  await press('Assign jobs');
  await expect.element(goal).toHaveValue('For spring');
  // No job is ticked yet, so this only brings the hint.
  await press('Assign');
  await expect.poll(told).toEqual(['Pick at least one job']);
  await page.getByRole('checkbox').click();
  await press('Assign');
  // One job with one deliverable gives 1 task, and its payTotalCents of 1999 gives $19.99.
  await expect
    .element(page.getByText('This creates 1 task across 1 job, worth $19.99 in total.'))
    .toBeVisible();
  // The question lies over the first dialog, which has an Assign button too; last() picks the one
  // that was opened later.
  await page.getByRole('dialog').last().getByRole('button', { name: 'Assign', exact: true }).click();
  await expect.poll(told).toContain('Created 1 task across 1 job.');
  expect(sent.at(-1)!.body).toEqual({ jobIds: ['films'], contractorId: 'ben', goal: 'For spring' });
  await press('Assign jobs');
  // Only a successful sending clears the text, so that the next assignment starts empty.
  await expect.element(goal).toHaveValue('');
});
