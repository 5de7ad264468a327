// What the home screen of a workspace asks for: visits, forms and published folders, each for those who may see them.
import { expect, test } from 'vitest';
import type { HubDatasets } from '#shared/responses/dataset-summary.ts';
import type { WorkspaceActivity } from '#shared/service/activity.ts';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';

/**
 * One service for all tests here, so a test that publishes something has to take it back.
 */
const service = testService();

async function ask<Answer>(person: string, path: string): Promise<{ status: number; body: Answer }> {
  const cookie = await cookieOf(service.origin, person);
  const answer = await fetch(`${service.origin}/api/v1${path}`, { headers: { cookie } });
  // The type of the answer is only claimed by the caller; nothing checks it at run time.
  return { status: answer.status, body: await answer.json() };
}

test('visits are told to everybody in the workspace, and add up by page', async () => {
  const { body } = await ask<WorkspaceActivity>('chiara', '/workspaces/ws-harbour/activity?days=30');
  const sum = (rows: { views: number }[]) => rows.reduce((all, { views }) => all + views, 0);
  expect(body.daily).toHaveLength(30);
  // Each visit is added to its day and to its page in the same step, without rounding in between,
  // so the two sums must be equal and not just close.
  expect(sum(body.daily)).toBe(sum(body.pages));
  // Sorted because the order of pages isn't what is tested. map makes a new array, so
  // body.pages[0] below is still the first page as answered.
  expect(body.pages.map(({ label }) => label).sort()).toEqual(['Boat trips', 'Open day']);
  const page = await ask('chiara', `/pages/by-public-id/${body.pages[0]!.key}`);
  expect(page.body).toMatchObject({ id: body.pages[0]!.key });
  // Somebody without a role in the workspace gets 404, as if it didn't exist.
  expect((await ask('ben', '/workspaces/ws-ada/activity?days=30')).status).toBe(404);
});

test('a page has no visits from before it was published', async () => {
  const signedIn = await fetch(`${service.origin}/sign-in/ada`, { redirect: 'manual' });
  // Of each Set-Cookie line only the name and value before the first semicolon go back to the
  // server; the attributes are for the browser.
  const cookie = signedIn.headers
    .getSetCookie()
    .map((line) => line.split(';')[0])
    .join('; ');
  // Hides the outer ask within this test: it keeps one session and can send a method and a body.
  const ask = async (method: string, path: string, body?: object) => {
    const headers = { cookie, 'Content-Type': 'application/json' };
    const sent = { method, headers, ...(body && { body: JSON.stringify(body) }) };
    return (await fetch(`${service.origin}/api/v1${path}`, sent)).json();
  };
  const visits = async () => {
    const { id } = await ask('GET', '/pages/resolve?filePath=harbour%2FSpring%20fair%2FPlan%2Findex.html');
    const { daily } = await ask('GET', `/pages/${id}/publish/analytics`);
    return daily.map(({ views }: { views: number }) => views);
  };
  // A page that isn't published gives an empty list, which differs from thirty days of zero.
  expect(await visits()).toEqual([]);
  const folder = '/workspaces/ws-harbour/folders/Spring%20fair%2FPlan/publish';
  await ask('POST', `${folder}/file`, { file: 'index.html', visibility: 'unlisted' });
  // A page has no visits until a full day after its first publishing, so even today's figure is 0.
  expect(await visits()).toEqual(Array(30).fill(0));
  await ask('POST', `${folder}/unpublish-file`, { file: 'index.html' });
});

test('the forms come with their pages and folders, for those who may read answers', async () => {
  const { body } = await ask<HubDatasets>('ben', '/datasets/hub?workspaceId=ws-harbour');
  expect(body).toMatchObject({ active: ['lds_opendayquay'], empty: ['lds_opendayboats'] });
  expect(body.counts).toMatchObject({ activeCount: 1, emptyCount: 1, responses: 21, liveWaiting: 1 });
  const folders = await ask<{ myDrive: { id: string; name: string }[] }>(
    'ben',
    '/workspaces/ws-harbour/folders',
  );
  const { id } = folders.body.myDrive.find(({ name }) => name === 'Open day')!;
  expect(body.datasets[0]).toMatchObject({
    name: 'Feedback',
    sourcePage: { title: 'Open day', folder: { id } },
  });
  // The search narrows both lists: the form with answers doesn't match "boat" and drops out.
  const found = await ask<HubDatasets>('ben', '/datasets/hub?workspaceId=ws-harbour&q=boat');
  expect([found.body.active, found.body.empty]).toEqual([[], ['lds_opendayboats']]);
  // Chiara could read the visits of this workspace in the first test, but the answers to forms ask
  // for more than that.
  expect((await ask('chiara', '/datasets/hub?workspaceId=ws-harbour')).status).toBe(403);
});
