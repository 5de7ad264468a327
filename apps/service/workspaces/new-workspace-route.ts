// Makes workspaces, and shapes them from what people say about them.
import { escapeHtml } from '#shared/text/escape-html.ts';
import { fold } from '#shared/text/fold.ts';
import { members, type Routes, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { addressProblem } from './address-problem.ts';
import { addWorkspace } from './belongings.ts';
import { freeId, openWorkspace, summaryFor } from './sample-workspaces.ts';

export function newWorkspaceRoutes({ workspaces, places, changed }: World): Routes {
  const problemWith = (slug: string) => addressProblem(workspaces, slug);

  return {
    'POST /workspaces': signedIn(async ({ person, json }) => {
      const wish = await json();
      const name = typeof wish.name === 'string' ? wish.name.trim() : '';
      if (!name) return refusal(400, 'A workspace needs a name');
      const slug = wish.slug === undefined ? freeAddress(name, problemWith) : String(wish.slug);
      const problem = problemWith(slug);
      if (problem) return refusal(409, problem);
      const workspace = await openWorkspace(places, {
        ...{ id: freeId(places, slug, workspaces), slug, name, kind: 'STANDARD' },
        roles: { [person.id]: 'OWNER' },
      });
      addWorkspace(workspaces, workspace);
      return Response.json(summaryFor(person, workspace), { status: 201 });
    }),
    /** It gets a first page, with the words about it. */
    'POST /workspaces/:workspace/personalize': members('OWNER', async ({ workspace, json }) => {
      const { about } = await json();
      if (typeof about !== 'string' || !about.trim()) return refusal(400, 'Say what the workspace is for.');
      const { store, name } = workspace;
      const content = firstPage(name, about.trim());
      const { rel, created } = await store.createFile('Welcome', 'index.html', { content });
      if (created) changed(workspace, { type: 'created', filePath: store.keyOf(rel) });
      return { success: true };
    }),
  };
}

function freeAddress(name: string, problemWith: (slug: string) => string | null): string {
  const plain = (fold(name).match(/[a-z\d]+/g) ?? ['workspace']).join('-').slice(0, 32).replace(/-$/, '');
  let slug = plain;
  for (let number = 2; problemWith(slug); number++) slug = `${plain}-${number}`;
  return slug;
}

function firstPage(name: string, about: string): string {
  const paragraphs = about.split(/\n+/).map((words) => `<p>${escapeHtml(words)}</p>`);
  const title = escapeHtml(name);
  return `<!doctype html>
<html lang="en">
<head><meta charset="utf-8"><title>Welcome to ${title}</title></head>
<body><h1>Welcome to ${title}</h1>${paragraphs.join('')}</body>
</html>
`;
}
