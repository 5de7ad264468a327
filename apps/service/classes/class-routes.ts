// What a teacher does with classes: makes them, gives them pages, and sees who has answered. Whoever may change the pages of a
// workspace works with its classes.

import { baseName, parentRel } from '#shared/files/local-key.ts';
import type { AssignmentRoutes, ClassRoutes, TeacherClass } from '#shared/service/classes.ts';
import { whenFollowed } from '../../desktop/main/local-api/when-followed.ts';
import { decides } from '../datasets/dataset-book.ts';
import { lastingId } from '../datasets/dataset-people.ts';
import { datasetsOf, openDatasets } from '../forms/form-datasets.ts';
import { sitesOf } from '../publishing/published-sites.ts';
import { type Area, type PersonsCall, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { isKeptFrom } from '../sharing/private-folders.ts';
import { pathOfPageId } from '../workspaces/page-id.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import {
  assignmentOf,
  classBookOf,
  followedGivenPages,
  forgetPageUse,
  type GivenPage,
  keepClassBook,
  keepPageUse,
  nameKey,
  newClass,
  newGivenPage,
  progressOf,
  returningMembers,
} from './class-book.ts';
import { pickRoutes } from './pick-routes.ts';
import { isForClasses } from './tickets.ts';

/**
 * Puts the three route tables into one. followedGivenPages belongs to each workspace, so that
 * given pages keep their assignments when files move.
 */
export function classesArea(world: World): Area {
  return {
    routes: { ...classRoutes(), ...assignmentRoutes(world), ...pickRoutes(world) },
    belongings: (workspace) => [followedGivenPages(workspace)],
  };
}

/** Whoever has the link of a page is sent all their names. */
const MOST_MEMBERS = 1000;
const TOO_MANY = 'A class has at most 1,000 names';
/**
 * Anything but a list passes here, and newMembers then makes nobody out of it.
 */
const hasTooMany = (names: unknown): boolean => Array.isArray(names) && names.length > MOST_MEMBERS;

/**
 * Classes are reached through teachingIn or pageOf, so one in a workspace where the person only
 * reads is answered as if it weren't there.
 */
function classRoutes(): RoutesFor<ClassRoutes> {
  return {
    'GET /classes': signedIn((call) => teachingIn(call).flatMap((workspace) => classBookOf(workspace).classes)),
    'POST /classes': signedIn(async (call) => {
      const { pageId, name, names } = await call.json();
      // The page serves only to say which workspace the class belongs to.
      const page = pageOf(call, pageId);
      if (page instanceof Response) return page;
      if (hasTooMany(names)) return refusal(400, TOO_MANY);
      const made = newClass(name, names);
      // Checked after newClass, which trims names and drops blank ones: a list of only " " leaves
      // no members and is refused.
      if (!made.name || !made.members.length) return refusal(400, 'A class has a name, and somebody in it');
      const { classes } = classBookOf(page.workspace);
      // Its teacher hasn't heard that it is there.
      const known = classes.find((one) => isSameClass(one, made));
      // The newest class stands first. When the request comes a second time, the class that is
      // there is sent back with its ids, so no twin arises.
      if (!known) classes.unshift(made);
      // What is known may be what wasn't kept.
      keepClassBook(page.workspace);
      return known ?? made;
    }),
    'POST /classes/:class/members': signedIn(async (call) => {
      const found = classIn(call);
      if (!found) return refusal(404, 'There is no such class');
      const { names } = await call.json();
      const { members } = found.one;
      if (hasTooMany(names)) return refusal(400, TOO_MANY);
      // Answers are told apart by the name alone, and a request may come a second time.
      const known = new Set(members.map(nameKey));
      // Somebody who was taken out earlier gets their old id back here, and what the pages hold
      // under that id counts for them again.
      const wanted = returningMembers(found.workspace, found.one, names);
      const added = wanted.filter((one) => !known.has(nameKey(one)));
      // With 990 members and 12 new names the sum is 1,002, which is refused. The check stands
      // before the push, so the class stays as it was.
      if (members.length + added.length > MOST_MEMBERS) return refusal(400, TOO_MANY);
      members.push(...added);
      keepClassBook(found.workspace);
      return { members: found.one.members };
    }),
    'DELETE /classes/:class/members/:member': signedIn(async (call) => {
      const found = classIn(call);
      const gone = found?.one.members.find(({ id }) => id === call.param('member'));
      if (!found || !gone) return refusal(404, 'Nobody here has this name');
      const { workspace, one } = found;
      // Without this the answers and the picked name stay with the pages, and returningMembers can
      // give the student the same id later.
      if (call.query.get('deleteAnswers') === 'true') await deleteAnswers(call, workspace, one.id, [gone.id]);
      one.members = one.members.filter((member) => member !== gone);
      keepClassBook(workspace);
      return undefined;
    }),
    'DELETE /classes/:class': signedIn(async (call) => {
      const found = classIn(call);
      if (!found) return refusal(404, 'There is no such class');
      const { workspace, one } = found;
      const ids = one.members.map(({ id }) => id);
      // Has to run before the book changes, since deleteAnswers finds the class's pages in
      // book.given.
      if (call.query.get('deleteAnswers') === 'true') await deleteAnswers(call, workspace, one.id, ids);
      const book = classBookOf(workspace);
      // groupBy leaves out a group that nothing falls into, hence the empty lists as defaults.
      const { theirs = [], others = [] } = Object.groupBy(book.given, ({ classId }) =>
        classId === one.id ? 'theirs' : 'others',
      );
      book.classes = book.classes.filter((other) => other !== one);
      book.given = others;
      keepClassBook(workspace);
      // The book is written first. If this stops halfway, a file is left that no page refers to,
      // rather than a page in the book whose use is lost.
      for (const given of theirs) forgetPageUse(workspace, given);
      return undefined;
    }),
  };
}

function assignmentRoutes({ rooms, changed }: World): RoutesFor<AssignmentRoutes> {
  /** Those who answer by its link see the page as it is now. Answers since when it is on the web, if that is for classes alone. */
  async function publish(workspace: Workspace, rel: string): Promise<string | undefined> {
    await rooms.stored({ workspace, rel });
    const sites = sitesOf(workspace);
    // Must be found out before publishing: afterwards siteOf finds a site in either case.
    const isOnlyHere = !sites.siteOf(rel) || isForClasses(workspace, rel);
    // A page that everybody can see stays so.
    const visibility = sites.siteOf(rel)?.visibility ?? 'unlisted';
    await sites.publishFile(parentRel(rel), baseName(rel), { visibility });
    changed(workspace, { type: 'created', filePath: workspace.store.keyOf(rel) });
    // For a page that was on the web for others too this is undefined, and the caller then leaves
    // forClasses as it is.
    return isOnlyHere ? sites.siteOf(rel)?.publishedAt : undefined;
  }

  return {
    'GET /assignments': signedIn((call) => {
      const page = pageOf(call, call.query.get('pageId'));
      if (page instanceof Response) return page;
      const { workspace, rel } = page;
      const own = classBookOf(workspace).given.filter((given) => given.rel === rel);
      return own.map((given) => assignmentOf(workspace, given));
    }),
    'POST /assignments': signedIn(async (call) => {
      const { classId, pageId, title, publishIfNeeded } = await call.json();
      const page = pageOf(call, pageId);
      if (page instanceof Response) return page;
      const { workspace } = page;
      const rel = await whenFollowed(workspace.store, page.rel);
      const book = classBookOf(workspace);
      // An unknown class is refused before publish runs, so such a call puts nothing on the web.
      if (!book.classes.some(({ id }) => id === classId)) return refusal(404, 'There is no such class');
      const forClasses = publishIfNeeded === true ? await publish(workspace, rel) : undefined;
      // A page has one site however many classes it was given to, so each of its assignments takes
      // the new date.
      if (forClasses) for (const one of book.given) if (one.rel === rel) one.forClasses = forClasses;
      if (publishIfNeeded !== true && !sitesOf(workspace).siteOf(rel))
        return refusal(409, 'The page is not on the web');
      // One that nobody has come to yet: its teacher may not have heard of it, and would have two codes.
      const isUnseen = ({ closedAt, tickets, unnamedAnswers }: GivenPage) =>
        !closedAt && !unnamedAnswers && Object.keys(tickets).length === 0;
      // A repeated request finds the unseen assignment and gets the same code. Once somebody holds
      // a ticket, has answered without a name, or it was closed, giving the page again makes a
      // second assignment with its own code.
      const known = book.given.find((one) => one.classId === classId && one.rel === rel && isUnseen(one));
      const named = typeof title === 'string' && title.trim() ? title.trim() : null;
      if (known) {
        known.title = named;
        keepClassBook(workspace);
        return assignmentOf(workspace, known);
      }
      const given = {
        ...newGivenPage({ classId: String(classId), rel, title: named }),
        ...(forClasses && { forClasses }),
      };
      // In front, because returningMembers lets the newest page count when two pages know the same
      // name.
      book.given.unshift(given);
      keepClassBook(workspace);
      return assignmentOf(workspace, given);
    }),
    'GET /assignments/:assignment': signedIn((call) => withGiven(call, assignmentOf)),
    'GET /assignments/:assignment/progress': signedIn((call) => withGiven(call, progressOf)),
    'PATCH /assignments/:assignment': signedIn(async (call) => {
      const { closed } = await call.json();
      return withGiven(call, (workspace, given) => {
        // Closing again sets a later time, and anything other than true opens the assignment
        // again.
        given.closedAt = closed === true ? new Date().toISOString() : null;
        keepClassBook(workspace);
        return assignmentOf(workspace, given);
      });
    }),
  };
}

/**
 * The class's name must match exactly, the members in the same order but whatever their case: Mia,
 * Leo equals mia, leo, but not Leo, Mia.
 */
function isSameClass(a: TeacherClass, b: TeacherClass): boolean {
  return a.name === b.name && a.members.map(nameKey).join('\n') === b.members.map(nameKey).join('\n');
}

/**
 * Somebody without a role is treated as a reader, and may not teach.
 */
function mayTeach({ person }: PersonsCall, { roles }: Workspace): boolean {
  return (roles[person.id] ?? 'VIEWER') !== 'VIEWER';
}

function teachingIn(call: PersonsCall): Workspace[] {
  return call.workspaces.filter((workspace) => mayTeach(call, workspace));
}

/** A refusal for a page that the person may not publish. */
function pageOf(call: PersonsCall, pageId: unknown): { workspace: Workspace; rel: string } | Response {
  // Guests are refused before the page is looked up, whatever they ask for.
  if (call.person.isGuest) return refusal(403, 'Make an account first', 'GuestSignupRequired');
  const path = pathOfPageId(pageId);
  // The slash keeps slugs apart that begin alike: "quayside/Map.html" doesn't belong to "quay".
  const workspace = teachingIn(call).find(({ slug }) => path.startsWith(`${slug}/`));
  const rel = workspace?.store.relOf(path) ?? '';
  return workspace && !isKeptFrom(call.person.id, workspace, rel)
    ? { workspace, rel }
    : refusal(403, 'You can’t give this page to a class');
}

function classIn(call: PersonsCall) {
  for (const workspace of teachingIn(call)) {
    const one = classBookOf(workspace).classes.find(({ id }) => id === call.param('class'));
    if (one) return { workspace, one };
  }
  return null;
}

/**
 * Looks through the workspaces where the person may teach and hands the first match to `answer`. A
 * missing assignment and one out of reach get the same 404.
 */
function withGiven<Answer>(
  call: PersonsCall,
  answer: (workspace: Workspace, given: GivenPage) => Answer,
): Answer | Response {
  for (const workspace of teachingIn(call)) {
    const given = classBookOf(workspace).given.find(({ id }) => id === call.param('assignment'));
    if (given) return answer(workspace, given);
  }
  return refusal(404, 'There is no such assignment');
}

/** What these students have sent to the pages that the class was given, as far as whoever has asked may delete it. */
async function deleteAnswers(
  { person }: PersonsCall,
  workspace: Workspace,
  classId: string,
  students: readonly string[],
): Promise<void> {
  const datasets = datasetsOf(workspace);
  for (const given of classBookOf(workspace).given.filter((one) => one.classId === classId)) {
    // The ids of all answers that these students sent to this page. A student without any adds
    // nothing.
    const rows = new Set(students.flatMap((id) => given.rows[id] ?? []));
    // Datasets that this person has no say over are passed by, and their answers stay.
    for (const { id } of await openDatasets(workspace).forPage(given.rel))
      if (decides(person.id, workspace, lastingId(workspace, id))) await datasets.removeAnswers(id, rows);
    // Read again after the removal, so this holds what is really left and not what was meant to
    // go.
    const left = new Set((await datasets.forPage(given.rel)).flatMap((set) => set.rows.map(({ id }) => id)));
    // A student with answers r1 and r2 isn't among these while r2 is left in a dataset that was
    // passed by. One who only picked a name has no rows, and is.
    const gone = students.filter(
      (id) => (given.answered[id] || given.picked?.[id]) && !given.rows[id]?.some((row) => left.has(row)),
    );
    for (const id of gone) {
      delete given.answered[id];
      // Without the picked name, returningMembers no longer finds the old id, so a student added
      // again under this name starts anew unless another page still has it.
      delete given.picked?.[id];
    }
    // Goes to the page's own file. The class book is left to the callers, who write it after this.
    if (gone.length > 0) keepPageUse(workspace, given);
  }
}
