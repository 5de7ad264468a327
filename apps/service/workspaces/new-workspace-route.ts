// Makes workspaces, and shapes them from what people say about them.
import type { WorkspaceListRoutes } from '#shared/service/workspace-admin.ts';
import { foldLatinSpecials } from '#shared/text/character-map.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { fold } from '#shared/text/fold.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { Person } from '../accounts/people.ts';
import { members, type RoutesFor, signedIn, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { addressProblem, holdingAddress } from './address-problem.ts';
import { addWorkspace } from './belongings.ts';
import { newWorkspaceId, openWorkspace, summaryFor, type Workspace } from './sample-workspaces.ts';

export function newWorkspaceRoutes(world: World): RoutesFor<Omit<WorkspaceListRoutes, 'GET /workspaces'>> {
  const problemWith = (slug: string) => addressProblem(world.workspaces, slug);

  return {
    'POST /workspaces': signedIn(async ({ person, json }) => {
      const wish = await json();
      const name = workspaceName(wish.name);
      if (!name) return refusal(400, NAME_NEEDED);
      const slug = wish.slug === undefined ? freeAddress(name, problemWith) : String(wish.slug);
      const problem = problemWith(slug);
      if (problem) return refusal(409, problem);
      const workspace = await makeWorkspace(world, person, { name, slug });
      return Response.json(summaryFor(person, workspace), { status: 201 });
    }),
    /** It gets a first page, with the words about it. */
    'POST /workspaces/:workspace/personalize': members('OWNER', async ({ workspace, json }) => {
      const { about } = await json();
      if (typeof about !== 'string' || !about.trim()) return refusal(400, 'Say what the workspace is for.');
      await beginWith(world, workspace, 'Welcome', firstPage(`Welcome to ${workspace.name}`, about));
      return { success: true };
    }),
  };
}

const NAME_MAX = 80;
export const NAME_NEEDED = `A workspace needs a name of at most ${NAME_MAX} characters.`;

/** As a workspace can be called; null for what is no name. It stands in the service's own mails: more lines could say anything there. */
export function workspaceName(given: unknown): string | null {
  const name = typeof given === 'string' ? oneLine(given) : '';
  return name && name.length <= NAME_MAX ? name : null;
}

/** It is the person's. Without an address it gets the closest free one. */
export async function makeWorkspace(
  { workspaces, places }: Pick<World, 'workspaces' | 'places'>,
  person: Person,
  wish: { name: string; slug?: string },
): Promise<Workspace> {
  const { name, slug = freeAddress(name, (one) => addressProblem(workspaces, one)) } = wish;
  return holdingAddress(workspaces, slug, async () => {
    const workspace = await openWorkspace(places, {
      id: newWorkspaceId(slug),
      slug,
      name,
      kind: 'STANDARD',
      roles: { [person.id]: 'OWNER' },
    });
    addWorkspace(workspaces, workspace);
    return workspace;
  });
}

function freeAddress(name: string, problemWith: (slug: string) => string | null): string {
  const plain = (fold(foldLatinSpecials(name)).match(/[a-z\d]+/g) ?? ['workspace'])
    .join('-')
    .slice(0, 32)
    .replace(/-$/, '');
  let slug = plain;
  for (let number = 2; problemWith(slug); number++) slug = `${plain}-${number}`;
  return slug;
}

/** Makes the main page of a folder, or of the workspace itself. One that is there stays as it is. */
export async function beginWith(
  { changed }: World,
  workspace: Workspace,
  folder: string,
  content: string,
): Promise<void> {
  const { store } = workspace;
  const { rel, created } = await store.createFile(folder, 'index.html', { content });
  if (created) changed(workspace, { type: 'created', filePath: store.keyOf(rel) });
}

/** A document with what somebody has said about themselves or their workspace. */
export function firstPage(title: string, about: string): string {
  const paragraphs = about
    .trim()
    .split(/\n+/)
    .map((words) => `<p>${escapeHtml(words)}</p>`);
  const name = escapeHtml(title);
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${name}</title>
<link rel="stylesheet" href="/static/doc/doc-widget.css">
</head>
<body>
<article data-lx-visual="doc@v1" data-lx-doc data-lx-doc-look="modern">
<section data-lx-doc-tab data-lx-doc-tab-title="Page">
<h1>${name}</h1>
${paragraphs.join('\n')}
</section>
</article>
</body>
</html>
`;
}
