import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { currentNotices, subscribeToNotices } from '../../../core/kit/notices/notices.ts';
import type { CourseArtifact } from '../../../create/course/course.ts';
import { NextLessonRow } from '../../../create/course/next-lesson-row.tsx';
import { folderRowToImported } from '../../model/folder-entry.ts';
import { DataPlaceHeader } from './data-place-header.tsx';
import { FolderHub } from './folder-hub.tsx';

const RECORD = 'lx.course.confirm.f1';
const COURSE: CourseArtifact = {
  folderId: 'f1',
  lessons: [1, 2].map((n) => ({
    pageId: `p${n}`,
    title: `Lesson ${n}: Verbs`,
    lessonNumber: n,
    keyword: 'Lesson',
  })),
  nextLessonNumber: 3,
  nextLessonKeyword: 'Lesson',
  previousLessonPageId: 'p2',
};
/**
 * 4 March 2020 was a Wednesday, the day that the question in the first test names.
 */
const TO_CONFIRM = { ...COURSE, confirmFor: '2020-03-04', confirmLessonPageId: 'p2' };

// The stubbed fetch and the record outlive a component, and would otherwise decide what the next
// test sees.
afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.removeItem(RECORD);
});

const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * A request without a body gets the course; one with a body is noted and answered with the course
 * as changed. The service's isDown is read at each request, so it can be switched after rendering.
 */
async function show(course: CourseArtifact) {
  const service = { changes: [] as object[], isDown: false };
  vi.stubGlobal('fetch', async (_: string, { body }: RequestInit) => {
    if (!body) return Response.json(course);
    const change = await new Response(body).json();
    // Noted before the answer is chosen, so failed attempts are in the list too.
    service.changes.push(change);
    return service.isDown ? new Response(null, { status: 500 }) : Response.json({ ...course, ...change });
  });
  const onMakeLesson = vi.fn();
  const { unmount } = await render(
    <NextLessonRow folderId="f1" onOpenLesson={() => {}} onMakeLesson={onMakeLesson} />,
  );
  return { service, onMakeLesson, unmount };
}

test('the question about a class stays for the visit, and takes the place of an older one', async () => {
  // The record is a date and a mark of the visit. This one is of an older class, so it has to give
  // way.
  localStorage.setItem(RECORD, '2020-02-26|earlier');
  const first = await show(TO_CONFIRM);
  // Written some time after rendering, hence the poll. The mark must have at least 12 characters,
  // which the word earlier, with 7, can't meet.
  await expect.poll(() => localStorage.getItem(RECORD)).toMatch(/^2020-03-04\|\w{12,}$/);
  await first.unmount();
  // Rendered again within the same visit: the record now has this class's date, and the question
  // must still be there.
  await show(TO_CONFIRM);
  await expect.element(page.getByText('Wednesday: was this the lesson?')).toBeVisible();
});

test('a later visit goes on to the lesson that is missing', async () => {
  // The same date as the class in question, but with another visit's mark, so the question isn't
  // put again and the row offers Lesson 3.
  localStorage.setItem(RECORD, '2020-03-04|earlier');
  const { onMakeLesson } = await show(TO_CONFIRM);
  await button('Make Lesson 3').click();
  expect(onMakeLesson).toHaveBeenCalledWith({
    name: 'Lesson 3',
    prompt: expect.stringContaining('Lesson 2: Verbs'),
  });
});

test('class days that could not be saved stay in their editor; saved ones can be stopped', async () => {
  const told = new Set<string>();
  // Gathers each message as it is told, so one whose toast has already left the list still counts.
  // The subscription ends with the test.
  onTestFinished(subscribeToNotices(() => currentNotices().toasts.map(({ message }) => told.add(message))));
  const toasts = (): string[] => [...told];
  const { service } = await show(COURSE);
  service.isDown = true;
  await button('Set class days').click();
  await button('Sunday').click();
  await button('Tuesday').click();
  await button('Save').click();
  // The failure is told in the editor itself, and no toast appears.
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(toasts()).toEqual([]);

  service.isDown = false;
  // Saves again without choosing the days anew, which works only if the editor has kept them.
  await button('Save').click();
  await expect.poll(toasts).toEqual(['Class days saved']);
  await button('More for this course').click();
  await page.getByRole('menuitem', { name: 'Stop the emails' }).click();
  await expect.poll(toasts).toContain('No more emails for this course');
  // Read from the browser, so that the test holds in whichever time zone it runs.
  const tz = new Intl.DateTimeFormat().resolvedOptions().timeZone;
  // The first change is the failed attempt and is skipped. Sunday is 0 and Tuesday 2; Sunday was
  // clicked first but comes last, so the order isn't that of the clicks.
  expect(service.changes.slice(1)).toEqual([
    { schedule: { days: [2, 0], time: '09:00', tz, remindAt: '19:00' } },
    { schedule: null },
  ]);
});

test('the head of the Data place leads to its other view, except on this computer', async () => {
  const doors = {
    wsName: 'Harbour',
    current: 'responses',
    onResponses: vi.fn(),
    onAnalytics: vi.fn(),
  } as const;
  const { rerender } = await render(<DataPlaceHeader {...doors} />);
  await expect.element(button('Responses')).toHaveAttribute('aria-current', 'page');
  await button('Analytics').click();
  expect(doors.onAnalytics).toHaveBeenCalledOnce();
  // With local, the whole navigation is left out, so neither view has a button.
  await rerender(<DataPlaceHeader {...doors} local />);
  await expect.element(button('Analytics')).not.toBeInTheDocument();
});

test('on a phone, the menu of a folder shows all of its actions one below the other', async () => {
  // The size must be set before rendering, as the hub asks isPhone when it opens the menu; later
  // tests get the wide screen back.
  await page.viewport(390, 800);
  onTestFinished(() => page.viewport(1200, 800));
  const none = () => {};
  // The folder has to be in the tree: without its entry, the hub has no menu button in its head.
  const folders = [{ ...folderRowToImported({ name: 'Trips', slug: 'Trips' }, 'ws'), tree: [] }];
  const actions = { 'new-page-in': none, 'new-folder-in': vi.fn(), 'upload-in': none };
  await render(
    <FolderHub
      folderPath="ws/Trips"
      workspaceName="Harbour"
      tree={{ wsSlug: 'ws', folders, rootFiles: [], sharedTrees: new Map() }}
      actions={actions}
      creatable={[]}
      onOpen={none}
      onOpenFolder={none}
      onOpenHub={none}
      onCreate={none}
      onStar={none}
      onMove={none}
      onMakeFolder={async () => null}
    />,
  );
  await page.getByRole('button', { name: 'More for this folder' }).click();
  // Clicked straight after the menu opens, with no submenu in between.
  await page.getByRole('menuitem', { name: 'New folder' }).click();
  expect(actions['new-folder-in']).toHaveBeenCalledOnce();
});
