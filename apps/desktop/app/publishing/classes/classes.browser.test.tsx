// A class is made and given a page, also when the service refuses at first; the strip and the pill tell how it goes on.
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { Assignment } from '#shared/service/classes.ts';
import '../../core/kit/look.css';
import { NoticeHost } from '../../core/kit/notices/notice-host.tsx';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { GIVE_TO_CLASS_EVENT } from '../../core/window-events.ts';
import { ArrivalsPill } from './arrivals-pill.tsx';
import { GiveToClassSheet } from './give-to-class-sheet.tsx';
import { ProjectorScreen } from './projector-screen.tsx';
import { ResponsesClassStrip } from './responses-class-strip.tsx';

/**
 * It has a closing date, so the strip calls it closed. Answered is larger than members on purpose
 * of the checks below, which expect the raw figures, “8 of 4”, wherever no list of students is
 * read.
 */
const GIVEN: Assignment = {
  id: 'g1',
  pageId: 'p1',
  title: null,
  className: '7b',
  closedAt: '2026-01-01',
  code: 'ABC',
  link: '/a/ABC',
  counts: { opened: 9, answered: 8, members: 4, unnamedAnswers: 0 },
};
/**
 * Holds the calls in the order they were made; serve() empties it, so each test sees its own calls
 * only.
 */
let asked: [route: string, body: unknown][] = [];

afterEach(async () => {
  await cleanup();
  vi.restoreAllMocks();
});

/**
 * Stands in for the service by replacing fetch. A route is the method and the path behind /api/v1,
 * such as “GET /classes”, with its query. The call is noted before it is answered, so a test can
 * see a request whose answer is still held back. Only a Blob body is read as JSON; other calls are
 * noted with undefined.
 */
function serve(answer: (route: string) => Response): void {
  asked = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (address, { method, body } = {}) => {
    const route = `${method} ${String(address).replace(/^.*\/api\/v1/, '')}`;
    asked.push([route, body instanceof Blob ? JSON.parse(await body.text()) : undefined]);
    return answer(route);
  });
}

// Making the class and giving the page are two requests. When the second is refused, the next
// press has to go on with the class that exists instead of making another.
test('a class that was made before the page was refused is not made a second time', async () => {
  // Counts down as assignments are asked for: 1 > 0 refuses the first, 0 > 0 is false and lets the
  // second through.
  let refusals = 1;
  serve((route) => {
    if (route === 'GET /classes') return Response.json([]);
    if (route === 'POST /classes')
      return Response.json({ id: 'c1', name: '8a', members: [{ id: 'm', name: 'Mia' }] });
    // What is counted on the way may be sent at any moment.
    if (route !== 'POST /assignments') return Response.json({});
    return refusals-- > 0
      ? Response.json({ error: 'GuestSignupRequired' }, { status: 403 })
      : Response.json(GIVEN);
  });
  const onAssigned = vi.fn();
  const host = { pageIdOf: async () => 'p1', isSaved: async () => true };
  const request = { filePath: 'ben/a.html', title: 'Quiz', source: 'share' } as const;
  await render(<GiveToClassSheet request={request} host={host} onAssigned={onAssigned} onClose={() => {}} />);
  await userEvent.fill(page.getByLabelText('Name of the class'), ' 8a ');
  const give = page.getByRole('button', { name: 'Give to class' });
  // A name for the class alone isn't enough: the button waits for at least one student.
  await expect.element(give).toBeDisabled();
  // The heading “Name” and the numbering “1.” are dropped on the way, so the request below carries
  // just Mia. The class name loses its outer spaces likewise.
  await userEvent.fill(page.getByLabelText('Names, one on each line'), 'Name\n1. Mia');
  await give.click();
  await expect.element(page.getByRole('alert').filter({ hasText: 'Make an account' })).toBeVisible();
  await give.click();
  await expect.poll(() => onAssigned.mock.calls).toEqual([[GIVEN]]);
  // Both attempts must send the same wish with the id c1 from the first answer, and POST /classes
  // may stand in the list once only.
  const wish = { classId: 'c1', pageId: 'p1', title: 'Quiz', publishIfNeeded: true };
  expect(asked.filter(([route]) => /^POST \/(classes|assignments)$/.test(route))).toEqual([
    ['POST /classes', { pageId: 'p1', name: '8a', names: ['Mia'] }],
    ['POST /assignments', wish],
    ['POST /assignments', wish],
  ]);
});

// Text left in the names field counts as a wish. Giving the page first has to deal with it, even
// when the editor has been folded away.
test('names that a teacher has typed for a class are in it when the page is given, also without “Add”', async () => {
  const [mia, bo] = ['Mia', 'Bo'].map((name) => ({ id: name, name }));
  serve((route) => {
    if (route === 'GET /classes') return Response.json([{ id: 'c1', name: '8a', members: [mia] }]);
    if (route === 'POST /classes/c1/members') return Response.json({ members: [mia, bo] });
    return Response.json(route === 'POST /assignments' ? GIVEN : {});
  });
  const onAssigned = vi.fn();
  const host = { pageIdOf: async () => 'p1', isSaved: async () => true };
  const request = { filePath: 'ben/a.html', title: 'Quiz', source: 'share' } as const;
  await render(<GiveToClassSheet request={request} host={host} onAssigned={onAssigned} onClose={() => {}} />);
  const edit = page.getByRole('button', { name: 'Names', exact: true });
  await edit.click();
  const more = page.getByRole('textbox');
  // Mia is in the class already. With the editor closed over her name, the first press opens it
  // again with the text still there, and sends neither names nor an assignment, as the two steps
  // at the end show.
  await userEvent.fill(more, 'Mia');
  await edit.click();
  const give = page.getByRole('button', { name: 'Give to class' });
  await give.click();
  await expect.element(more).toHaveValue('Mia');
  await userEvent.fill(more, 'Bo');
  await give.click();
  await expect.poll(() => onAssigned.mock.calls).toEqual([[GIVEN]]);
  // The pattern has no end mark, unlike the one in the test above, so that the call to
  // /classes/c1/members is kept too. The order matters: the members have to be added before the
  // page is given.
  const steps = asked.filter(([route]) => /^POST \/(classes|assignments)/.test(route));
  expect(steps.map(([route]) => route)).toEqual(['POST /classes/c1/members', 'POST /assignments']);
  expect(steps[0]![1]).toEqual({ names: ['Bo'] });
});

test('names of a class that couldn’t be made are there again for a teacher who had closed the sheet', async () => {
  // Holds the refusal back until the sheet has been closed. Without it, the answer could arrive
  // while the sheet is still open and the test would miss its case.
  const refused = Promise.withResolvers<void>();
  const refusal = refused.promise.then(() => Response.json({}, { status: 400 }));
  serve((route) => {
    // A promise passes for a Response here because the async function in serve() waits for
    // whatever it returns.
    if (route === 'POST /classes') return refusal as unknown as Response;
    return Response.json(route === 'GET /classes' ? [] : {});
  });
  const host = { pageIdOf: async () => 'p1', isSaved: async () => true };
  const request = { filePath: 'ben/a.html', title: 'Quiz', source: 'share' } as const;
  // Only the sheet comes and goes. The host of the notices stays mounted, as it has to tell of the
  // failure after the sheet is gone.
  const sheet = (isOpen: boolean) => (
    <>
      {isOpen && <GiveToClassSheet request={request} host={host} onAssigned={() => {}} onClose={() => {}} />}
      <NoticeHost />
    </>
  );
  const screen = await render(sheet(true));
  await userEvent.fill(page.getByLabelText('Name of the class'), '8a');
  const names = page.getByLabelText('Names, one on each line');
  await userEvent.fill(names, 'Mia\nBo');
  await page.getByRole('button', { name: 'Give to class' }).click();
  // The request must be on its way before the sheet is taken down; otherwise there would be no
  // failure to come back from.
  await expect.poll(() => asked.some(([route]) => route === 'POST /classes')).toBe(true);
  await screen.rerender(sheet(false));
  refused.resolve();
  await expect
    .poll(() => currentNotices().toasts.map(({ message }) => message))
    .toEqual([expect.stringContaining('Quiz: The page couldn’t be given')]);
  // The names are handed back to the next sheet once. After that sheet is closed and another
  // opened, the field is empty, so old names don't turn up again and again.
  await screen.rerender(sheet(true));
  await expect.element(names).toHaveValue('Mia\nBo');
  await screen.rerender(sheet(false));
  await screen.rerender(sheet(true));
  await expect.element(names).toHaveValue('');
});

// Escape with names in the field asks first. Cancel keeps both sheet and text and must not call
// onClose; agreeing calls it exactly once.
test('pasted names go only when the teacher says so', async () => {
  serve(() => Response.json([]));
  const onClose = vi.fn();
  const host = { pageIdOf: async () => 'p1', isSaved: async () => true };
  const request = { filePath: 'ben/a.html', title: 'Quiz', source: 'share' } as const;
  await render(
    <>
      <GiveToClassSheet request={request} host={host} onAssigned={() => {}} onClose={onClose} />
      <NoticeHost />
    </>,
  );
  const names = page.getByLabelText('Names, one on each line');
  await userEvent.fill(names, 'Mia');
  await userEvent.keyboard('{Escape}');
  const question = page.getByRole('dialog', { name: 'Close without saving?' });
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(names).toHaveValue('Mia');
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  await question.getByRole('button', { name: 'Close without saving' }).click();
  await expect.poll(() => onClose.mock.calls.length).toBe(1);
});

test('on a small wall and with a long class, the code can still be scanned; Escape ends the message first', async () => {
  // The height is what makes the wall small: 60 students don't fit in 640 pixels, so the body has
  // to scroll.
  await page.viewport(1280, 640);
  const given = { ...GIVEN, closedAt: null, code: 'COAST7', link: 'https://school.example/a/COAST7' };
  const students = Array.from({ length: 60 }, (_, position) => ({ position, name: `Student ${position}` }));
  // The path ending in /progress gets the students, any other call the assignment itself, which is
  // open because closedAt is null.
  serve((route) => Response.json(route.endsWith('/progress') ? students : given));
  const onClose = vi.fn();
  await render(<ProjectorScreen assignmentId="g1" initial={given} pageTitle="Quiz" onClose={onClose} />);
  // Waits for the last student, since the places measured below are only meaningful once the whole
  // list is laid out.
  await expect.element(page.getByText('Student 59')).toBeInTheDocument();
  const body = document.querySelector('.pj-body')!;
  // True when the code lies within the body's visible height, top and bottom. Both boxes are
  // measured anew at each call, so it can be asked again after scrolling.
  const isSeen = () => {
    const [code, room] = [document.querySelector('.pj-qr')!, body].map((one) => one.getBoundingClientRect());
    return code!.top >= room!.top && code!.bottom <= room!.bottom;
  };
  expect(isSeen()).toBe(true);
  body.scrollTop = 300;
  // A browser limits scrollTop to what can be scrolled. Reading 300 back proves that the body
  // really moved, and that the code stayed in view nevertheless.
  expect([body.scrollTop, isSeen()]).toEqual([300, true]);

  // On a phone, everything stands below each other.
  await page.viewport(390, 700);
  body.scrollTop = 0;
  const parts = ['.pj-lede', '.pj-code', '.pj-qr', '.pj-counts'].map((part) =>
    document.querySelector(part)!.getBoundingClientRect(),
  );
  // Shifted by one against parts: the first entry is the top of the body, the next the bottom of
  // the first part, and so on. Each part must therefore begin no higher than the one before it
  // ends; a part that overlaps is left in the filtered list.
  const ends = [body.getBoundingClientRect().top, ...parts.map(({ bottom }) => bottom)];
  expect(parts.filter(({ top }, at) => top < ends[at]!)).toEqual([]);
  await page.viewport(1280, 640);

  await page.getByRole('button', { name: 'Message for the class' }).click();
  await userEvent.fill(page.getByLabelText('Answer by'), 'Friday');
  // The first Escape belongs to the message and closes just that. Only the second one reaches the
  // screen, so onClose is called once in all.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByLabelText('Answer by')).not.toBeInTheDocument();
  expect(onClose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('the strip shows the classes of a page, or invites whoever may give it to one', async () => {
  // The list for p1 holds one assignment and the list for any other page none. Calls without a
  // pageId ask for the single assignment.
  serve((route) =>
    Response.json(route.includes('pageId=p1') ? [GIVEN] : route.includes('pageId') ? [] : GIVEN),
  );
  const requests: unknown[] = [];
  // The strip opens nothing itself; it sends an event on the window. Its details are collected to
  // tell the two buttons apart: “Show code” names an assignment, “Give to a class” doesn't.
  const hear = (event: Event) => requests.push((event as CustomEvent).detail);
  window.addEventListener(GIVE_TO_CLASS_EVENT, hear);
  const about = { title: 'Quiz', collects: true };
  const { rerender } = await render(<ResponsesClassStrip {...about} pageId="p1" canGive={false} />);
  await expect.element(page.getByText('7b · 8 of 4 answered · Closed')).toBeVisible();
  await page.getByRole('button', { name: 'Show code' }).click();
  await rerender(<ResponsesClassStrip {...about} pageId="p2" canGive />);
  await page.getByRole('button', { name: 'Give to a class' }).click();
  window.removeEventListener(GIVE_TO_CLASS_EVENT, hear);
  expect(requests).toEqual([
    { assignmentId: 'g1', pageId: 'p1', title: 'Quiz', source: 'responses' },
    { pageId: 'p2', title: 'Quiz', source: 'responses' },
  ]);
  // No class and no right to give the page to one leaves nothing to show, so the strip is gone
  // altogether.
  await rerender(<ResponsesClassStrip {...about} pageId="p2" canGive={false} />);
  expect(document.querySelector('[data-testid=class-strip]')).toBeNull();
});

// The figures have two sources. While the names are shown they are counted from the list, 1 of 1;
// once hidden, they come from the assignment's own counts again, 8 of 4. A strip that held on to
// the old list would stay at 1 of 1.
test('the strip goes on counting once the list of who has answered is hidden again', async () => {
  const aino = { name: 'Aino', position: 0, openedAt: '2026-01-01', answeredAt: '2026-01-01' };
  serve((route) =>
    Response.json(route.includes('/progress') ? [aino] : route.includes('pageId') ? [GIVEN] : GIVEN),
  );
  await render(<ResponsesClassStrip title="Quiz" collects pageId="p1" canGive={false} />);
  await page.getByRole('button', { name: 'Who?' }).click();
  await expect.element(page.getByText('7b · 1 of 1 answered · Closed')).toBeVisible();
  await page.getByRole('button', { name: 'Hide names' }).click();
  await expect.element(page.getByText('7b · 8 of 4 answered · Closed')).toBeVisible();
});

test('the pill counts what waits, and is not there for nothing', async () => {
  // Gives back the key and the count, so the checks see which plural was chosen and how the number
  // was written: 1200 becomes “1,200” in English.
  const t = (key: string, values?: { count?: unknown }) => `${key} ${values?.count ?? ''}`;
  const onShow = vi.fn();
  const pill = (count: number) => <ArrivalsPill count={count} onShow={onShow} locale="en" t={t as never} />;
  const { rerender } = await render(pill(1200));
  await page.getByText('publish.newResponses_other 1,200').click();
  expect(onShow).toHaveBeenCalledOnce();
  await rerender(pill(1));
  await expect.element(page.getByText('publish.newResponses_one 1')).toBeVisible();
  await rerender(pill(0));
  expect(document.querySelector('[data-testid=responses-arrivals]')).toBeNull();
});
