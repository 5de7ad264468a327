/*
 * Checks how DeviceClassify names pages and suggests work on them, with a scripted model in place
 * of a real one. Each test lists the model's answers in the order in which the calls use them up,
 * so moving a call changes which answer it gets. The tasks and system prompts that reached the
 * model are collected, and the tests look there for what was asked and how often. Rejected and cut
 * answers are scripted too, to show what remains of them.
 */
import { expect, test } from 'vitest';
import { DeviceClassify, uniqueName } from './classify.ts';
import { testModel } from './test-model.ts';

/**
 * Long enough to be named, unlike "short" below, and it holds the word "nine" that the scripted
 * spots quote.
 */
const TEXT = `# Ferry\n${'The ferry leaves from the old pier at nine. '.repeat(6)}`;
const asked = { owner: 1, signal: new AbortController().signal };

/**
 * Builds a new classifier for each script, so no answers or tasks are left over from another test.
 */
function scripted(...model: Parameters<typeof testModel>) {
  const { tools, tasks, systems } = testModel(...model);
  return { classify: new DeviceClassify(tools), tasks, systems };
}

test('a page gets a name that is free, without a model when its title is one', async () => {
  // Two names are taken in different case, so the free one is "Ferry plan (3)" only if case is
  // ignored.
  const files = ['w/f/Ferry plan.html', 'w/f/ferry plan (2).html', 'w/f/untitled.html'];
  const page = { pagePath: 'w/f/untitled.html', kind: 'doc', text: TEXT };
  const { classify, tasks } = scripted(['Name: “Ferry plan”'], files);
  expect(await classify.name(page, asked)).toEqual({ name: 'Ferry plan (3).html', title: 'Ferry plan' });
  expect(await classify.name({ ...page, title: 'Boats and piers' }, asked)).toMatchObject({
    title: 'Boats and piers',
  });
  // Still one task after two names: the page that had a title of its own didn't need the model.
  expect(tasks).toHaveLength(1);
  // The same page can't name its folder, while index.html below can.
  expect(await classify.name({ ...page, target: 'folder' }, asked)).toEqual({ reason: 'denied' });
  expect(await classify.name({ ...page, text: 'short' }, asked)).toEqual({ reason: 'empty' });
  const folder = scripted(['Harbour'], ['w/harbour/a.html', 'w/f/index.html']).classify;
  expect(await folder.name({ ...page, pagePath: 'w/f/index.html', target: 'folder' }, asked)).toMatchObject({
    name: 'Harbour (2)',
  });
  expect(uniqueName('a', '', ['b'])).toBe('a');
});

test('a model that explains the name has given it all the same', async () => {
  const page = { pagePath: 'w/f/untitled.html', kind: 'doc', text: TEXT };
  const named = (text: string) => scripted([{ cut: text }]).classify.name(page, asked);
  // Only the first line is the name; the explanation after it is dropped.
  expect(await named('Ferry plan\n\nI chose this name because the')).toMatchObject({ title: 'Ferry plan' });
  expect(await named('Because the ferry leaves from')).toEqual({ reason: 'failed' });
});

test('a page that is too long is shown without its end', async () => {
  const { classify, tasks } = scripted([
    { rejected: 'too_large' },
    '[{"title":"No price","severity":"high","spots":["nine"]}]',
  ]);
  const answer = await classify.suggestions(
    { pagePath: 'w/a.html', text: TEXT, jobs: ['look', 'start'] },
    asked,
  );
  expect(answer).toMatchObject({
    jobs: { look: 'ok' },
    suggestions: [{ job: 'look', title: 'No price', id: expect.stringMatching(/^[a-f\d]{24}$/) }],
  });
  // The rejected task is tried again with less text, under 70 percent of the first.
  expect(tasks[1]!.length).toBeLessThan(tasks[0]!.length * 0.7);
});

test('what a look found before its answer was cut off is shown', async () => {
  // The first answer breaks off in its second entry, so one whole entry remains. The second breaks
  // off in its first, which leaves nothing and makes the look fail.
  const { classify } = scripted([
    { cut: '[{"title":"No price","severity":"high","detail":"x","spots":["nine"]},{"title":"No da' },
    { cut: '[{"title":"No pri' },
  ]);
  const look = () => classify.suggestions({ pagePath: 'w/a.html', text: TEXT, jobs: ['look'] }, asked);
  expect(await look()).toMatchObject({ jobs: { look: 'ok' }, suggestions: [{ title: 'No price' }] });
  expect(await look()).toEqual({ jobs: { look: 'failed' }, suggestions: [] });
});

test('what to ask next comes from the page and its neighbours', async () => {
  // Used up in turn by the next step, the start and the next step again, which meets the busy
  // model and fails.
  const { classify, tasks, systems } = scripted([
    '[{"ask":"Add a map"}]',
    '[{"ask":"Write an invitation"}]',
    { rejected: 'busy' },
  ]);
  const page = { pagePath: 'w/f/a.html', kind: 'doc', text: TEXT };
  expect(await classify.suggestions({ ...page, jobs: ['next-step'] }, asked)).toMatchObject({
    suggestions: [{ title: 'Add a map' }],
  });
  expect(tasks[0]).toContain("THE AUTHOR'S OWN FILES\n[source: Boats] Nine boats");
  expect(await classify.suggestions({ ...page, text: '# ', jobs: ['start'] }, asked)).toMatchObject({
    suggestions: [{ job: 'start' }],
  });
  expect(tasks[1]).toContain(
    'FOLDER: f\nMOST RECENT FILE IN THE FOLDER\nFile name: Plan.html\nTitle: Plan\nDescription: a b',
  );
  expect(await classify.suggestions({ ...page, jobs: ['next-step'] }, asked)).toEqual({
    suggestions: [],
    jobs: { 'next-step': 'failed' },
  });
  expect(await classify.suggestions({ ...page, text: '', jobs: ['look'] }, asked)).toMatchObject({
    reason: 'empty',
  });
  // No prompt may reach the model with an unfilled placeholder or a missing value in it.
  for (const system of systems) expect(system).not.toMatch(/\{\{|undefined|unavailable/);
});
