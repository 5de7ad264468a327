// The posts of a workspace: members read them, editors write them, and admins pin and delete any.
import { randomUUID } from 'node:crypto';
import {
  EVERYONE,
  type Mention,
  type PostMedia,
  type PostRoutes,
  type WorkspacePost,
} from '#shared/service/posts.ts';
import { RISING_ROLES } from '#shared/service/workspace-admin.ts';
import { isSentId } from '#shared/values/sent-once.ts';
import { accountOf } from '../accounts/people.ts';
import {
  type Area,
  type PersonsCall,
  type Route,
  type RoutesFor,
  signedIn,
  type World,
} from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { Role, Workspace } from '../workspaces/sample-workspaces.ts';
import { keepPosts, postsOf, type StoredPost } from './kept-posts.ts';

/**
 * Counted after trimming, in UTF-16 units, so an emoji may count as two or more.
 */
const BODY_MAX = 10_000;
const MOST_MEDIA = 200;

export function postsArea({ people, workspaces }: World): Area {
  const shown = ({ slug, roles }: Workspace, { sentAs: _, ...post }: StoredPost): WorkspacePost => {
    const person = people.find('id', post.author);
    const { displayName = null, avatarUrl = null } = person ? accountOf(person) : {};
    return {
      ...post,
      author: { id: post.author, displayName, avatarUrl },
      authorRole: roles[post.author],
      media: post.media.map(({ path, ...media }) => ({ ...media, key: `${slug}/${path}` })),
    };
  };
  /** For a post in one of the person's workspaces. */
  const withPost = <Answer>(
    answer: (found: FoundPost, call: PersonsCall) => Promise<Answer>,
  ): Route<Response | Promise<Answer | Response>> =>
    signedIn(async (call): Promise<Answer | Response> => {
      // Only the person's own workspaces are searched, so a post elsewhere gets the same 404 as
      // one that doesn't exist. The list is handed on together with the post, as deleting has to
      // change it.
      for (const workspace of workspaces.filter(({ roles }) => roles[call.person.id])) {
        const posts = postsOf(workspace);
        const post = posts.find(({ id }) => id === call.param('post'));
        if (post) return answer({ workspace, posts, post }, call);
      }
      return refusal(404, 'This post is gone.');
    });

  return {
    routes: {
      'GET /posts': signedIn(async ({ person, query }) => {
        const workspace = workspaces.find(({ id }) => id === query.get('workspaceId'));
        if (!workspace?.roles[person.id]) return refusal(404, 'Not Found');
        const posts = postsOf(workspace).map((post) => shown(workspace, post));
        // Both halves keep the order of the list, newest first: C, B (pinned), A becomes B, C, A.
        return [...posts.filter(({ pinned }) => pinned), ...posts.filter(({ pinned }) => !pinned)];
      }),
      'POST /posts': signedIn(async ({ person, json }) => {
        const wish = await json();
        const workspace = workspaces.find(({ id }) => id === wish.workspaceId);
        // Somebody from outside gets the same answer as for an unknown workspace; only members
        // learn that their role is too low.
        if (!workspace?.roles[person.id]) return refusal(404, 'Not Found');
        if (!isAtLeast(workspace, person.id, 'EDITOR')) return refusal(403, 'You can only read here.');
        const body = typeof wish.body === 'string' ? wish.body.trim() : '';
        // The type is merely claimed: listOf lets any object through, so each field is checked or
        // converted below.
        const refs = listOf<PostMedia>(wish.mediaRefs);
        if (refs.length > MOST_MEDIA)
          return refusal(400, `A post has at most ${MOST_MEDIA} pictures and films.`);
        // Has to come before relOf is called in the next step, since that can throw for a key that
        // doesn't belong here.
        if (!refs.every(({ key }) => isIn(workspace, key))) return refusal(400, 'This file lies elsewhere.');
        const media = refs.map(({ key, mimeType, mediaType }) => ({
          path: workspace.store.relOf(key),
          mimeType: String(mimeType),
          mediaType: mediaType === 'video' ? ('video' as const) : ('image' as const),
        }));
        // Either part may be absent, but not both. A text of 10,000 characters passes, one of
        // 10,001 doesn't.
        if ((!body && media.length === 0) || body.length > BODY_MAX) {
          return refusal(400, `A post has a picture or a text of at most ${BODY_MAX} characters.`);
        }
        // Mentions of people without a role here are dropped silently; the post is still made.
        const mentions = listOf<Mention>(wish.mentions)
          // The text holds no more.
          .slice(0, BODY_MAX)
          .filter(({ id }) => id === EVERYONE || workspace.roles[id])
          .map(({ id, label }) => ({ id, label: String(label) }));
        const posts = postsOf(workspace);
        const sentAs = isSentId(wish.id) ? wish.id : undefined;
        // Sending the same id again gives back the first post, even if the text differs now. There
        // is no await from here to the unshift below, so two equal requests can't both find
        // nothing. Without a valid id each request makes a new post.
        const known = sentAs && posts.find((post) => post.author === person.id && post.sentAs === sentAs);
        if (known) {
          // It may be what wasn't kept.
          keepPosts(workspace);
          return shown(workspace, known);
        }
        const createdAt = new Date().toISOString();
        const post = { id: `post-${randomUUID()}`, author: person.id, body, mentions, media, createdAt };
        const made = { ...post, pinned: false, sentAs };
        // At the front, because the list is kept newest first.
        posts.unshift(made);
        keepPosts(workspace);
        return Response.json(shown(workspace, made), { status: 201 });
      }),
      'PATCH /posts/:post': withPost(async ({ workspace, post }, { person, json }) => {
        if (!isAtLeast(workspace, person.id, 'ADMIN')) return refusal(403, 'Only admins pin posts.');
        // Anything but true unpins the post, a missing field included.
        post.pinned = (await json()).pinned === true;
        keepPosts(workspace);
        return shown(workspace, post);
      }),
      'DELETE /posts/:post': withPost(async ({ workspace, posts, post }, { person }) => {
        // Authors need to be editors still: whoever has become a viewer can't delete even their
        // own posts.
        const least = post.author === person.id ? 'EDITOR' : 'ADMIN';
        if (!isAtLeast(workspace, person.id, least)) return refusal(403, 'This post isn’t yours to delete.');
        // Changes the workspace's list itself, which keepPosts then writes. Nothing is awaited
        // between finding the post and this line, so its index is still right.
        posts.splice(posts.indexOf(post), 1);
        keepPosts(workspace);
      }),
    } satisfies RoutesFor<PostRoutes>,
  };
}

interface FoundPost {
  workspace: Workspace;
  posts: StoredPost[];
  post: StoredPost;
}

function isAtLeast({ roles }: Workspace, person: string, least: Role): boolean {
  // Somebody without a role gets the index -1, which is below any role in the list.
  return RISING_ROLES.indexOf(roles[person]!) >= RISING_ROLES.indexOf(least);
}

function isIn({ store }: Workspace, key: unknown): boolean {
  try {
    // An empty path is the workspace's own folder, which is no file to show. A key that relOf
    // throws at counts as lying elsewhere.
    return store.relOf(key) !== '';
  } catch {
    return false;
  }
}

function listOf<Item>(sent: unknown): Item[] {
  // What isn't a list becomes an empty one, and null, texts and numbers within it fall out, so
  // that callers can take the items apart without an error.
  return Array.isArray(sent) ? sent.filter((one) => typeof one === 'object' && one !== null) : [];
}
