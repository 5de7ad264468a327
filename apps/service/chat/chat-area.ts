// Vyr's chat. The desktop program's own code keeps the threads of each workspace and takes the steps of a turn; here it is told who
// asks, and the model is a stand-in.
import { AsyncLocalStorage } from 'node:async_hooks';
import { join } from 'node:path';
import type { DeviceTurn } from '#shared/chat/device-turn.ts';
import { pageName } from '#shared/exports/export-name.ts';
import { isMainPageName, leafOf, parentOf } from '#shared/files/drive-path.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { LocalChats } from '../../desktop/main/chat/local-chats.ts';
import { defang } from '../../desktop/main/chat/message-notes.ts';
import { dataService } from '../../desktop/main/data/data-service.ts';
import { reportPdf } from '../../desktop/main/data/reports/report-pdf.ts';
import { type LocalApiAnswer, LocalHttpError } from '../../desktop/main/local-api/answers.ts';
import { readCall } from '../../desktop/main/local-api/api-call.ts';
import { createPromptLoader, PROMPTS_ROOT } from '../../desktop/main/page-writing/prompts/prompt-loader.ts';
import type { Person } from '../accounts/people.ts';
import { countMessage } from '../admin/received/received.ts';
import { WATCHABLE } from '../ai/ai-routes.ts';
import { runsOf } from '../ai/generation-runs.ts';
import { materialsFor } from '../ai/materials.ts';
import { recordInto } from '../audio/audio-area.ts';
import { openDatasets } from '../forms/form-datasets.ts';
import { markedAnswers } from '../responses/grading/marked-answers.ts';
import { type Area, type PersonsCall, signedIn, type World } from '../serving/area.ts';
import { eventStream } from '../serving/event-stream.ts';
import { refusal } from '../serving/refusal.ts';
import { isSeen, seeingAll } from '../sharing/seen-store.ts';
import { answerReportsOf } from '../support/kept-answer-reports.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { pictureOf } from '../workspaces/thumbnail-routes.ts';
import { followedChats } from './followed-chats.ts';
import { writeLongChat } from './long-chat.ts';
import { beginTurn, writeReply } from './partner.ts';
import { hasNoChats, playSampleChats } from './sample-chats.ts';
import { slidesFilms } from './slides-films.ts';
import { UsageLimits } from './usage-limits.ts';

/** A chat's folder lies where only the app looks. */
const SPACE = {
  root: '.chat',
  folders: ({ userId, publicId }: { userId: string; publicId: string }) => [userId, publicId],
};

const SAVE = /^\/chat\/artifacts\/([^/]+)\/save\/*$/;

/**
 * Keeps one `LocalChats` for each workspace and shares it among the workspace's people. Who is
 * asking travels beside the call in `asking`, so whatever reaches the chats has to run inside
 * `asking.run`; outside of it the identity is null. Most requests are simply passed on by
 * `answer`, while `send` begins a turn itself and streams the reply.
 */
export function chatArea(world: World): Area {
  const { workspaces, rooms, options } = world;
  const pace = options.aiPace ?? WATCHABLE;
  const asking = new AsyncLocalStorage<Person>();
  // Holds promises rather than finished chats, so that two requests arriving together share one
  // opening and the samples aren't played twice.
  const opened = new Map<Workspace, Promise<LocalChats>>();
  /** The replies that are being written, by their thread. */
  const writing = new Map<string, { by: string; stopped: AbortController }>();
  const limits = new UsageLimits();

  async function openChats(workspace: Workspace): Promise<LocalChats> {
    // The person is looked up at the time of a call, not when the chats are opened. `now` is given
    // for the samples alone, whose messages lie some days back.
    const chats = (now?: () => number) => chatsOver(world, workspace, () => asking.getStore() ?? null, now);
    if (workspace.slug === 'harbour' && (await hasNoChats(workspace.store))) {
      await writeLongChat(workspace.store, 'ada');
      // For each sample chat a `LocalChats` with a clock of its own is made, and its steps run in
      // the name of that person. These are dropped afterwards: what is returned below works on the
      // same store, without a clock given.
      await playSampleChats((person, now) => {
        const earlier = chats(now);
        return (path, body) => asking.run(person, () => step(earlier, path, body));
      });
    }
    return chats();
  }
  const chatsOf = (workspace: Workspace): Promise<LocalChats> => {
    const known = opened.get(workspace) ?? seeingAll(() => openChats(workspace));
    opened.set(workspace, known);
    return known;
  };

  // What a conversation has built has its card there, also when its window has gone by then.
  runsOf(world).onMade(async (path, owner) => {
    // `harbour/.chat/u1/t1/Fair.html` gives the slug `harbour`, the root `.chat`, the user `u1`
    // and the thread `t1`. Pages that lie elsewhere, or under somebody other than their owner,
    // have no chat to put a card in and are passed over by the check below.
    const [slug, root, userId, threadId] = path.split('/');
    const workspace = workspaces.find((one) => one.slug === slug);
    const person = world.people.find('id', owner);
    if (!workspace || !person || root !== SPACE.root || userId !== owner) return;
    const chats = await chatsOf(workspace);
    // A main page stands for its whole folder, so the card gets the folder with it; another page
    // is its own `folderPath`.
    const folderPath = isMainPageName(leafOf(path)) ? parentOf(path) : path;
    const page = { folderPath, openPath: path, title: pageName(path) };
    await asking.run(person, () => step(chats, `/chat/threads/${threadId}/page-artifacts`, page));
  });

  /** What people type in a page while it is saved out of its chat is written where it is afterwards. */
  async function answerIn(workspace: Workspace, call: Call): Promise<LocalApiAnswer | null> {
    const chats = await chatsOf(workspace);
    const [, saved] = SAVE.exec(call.path) ?? [];
    // An artifact that can't be found isn't an error here: the call goes to the chats unchanged,
    // and they word the answer.
    const made = saved && (await chats.files.findArtifact(saved).catch(() => null));
    if (!made) return chats.route(call);
    // Cuts off the slug and its slash, as `whileMoving` is given a path within the workspace:
    // `harbour/.chat/u1/t1/Plan.html` becomes `.chat/u1/t1/Plan.html`.
    const from = made.artifact.path.slice(workspace.store.rules.slug.length + 1);
    return rooms.whileMoving(workspace, from, () => chats.route(call));
  }

  /** Of the person's workspaces, the one that is named or else the first that knows what is asked for. */
  async function answer({ request, person, query }: PersonsCall, isDevice = false): Promise<Response> {
    const url = new URL(request.url);
    // Read once, before the loop, because a request's body can't be read a second time and several
    // workspaces may be tried with it.
    const body = new Uint8Array(await request.arrayBuffer());
    const origin = isDevice ? 'device' : undefined;
    const call = readCall({ method: request.method, url, body, headers: request.headers, origin });
    const sent = call.json();
    const own = workspaces.filter(({ roles }) => roles[person.id]);
    const id = query.get('workspaceId') ?? sent.workspaceId;
    // An id that is among none of the person's own workspaces leaves an empty list, and so ends in
    // the same 404 as a thread that none of them knows.
    const named = id ? own.filter((one) => one.id === id || one.slug === id) : own;
    for (const workspace of named) {
      const isReader = workspace.roles[person.id] === 'VIEWER';
      // Chats don't mind slashes at the end.
      if (isReader && /\/save\/*$/.test(call.path)) continue;
      const found = await asking.run(person, () => answerIn(workspace, call));
      // Null and 404 both mean that this workspace doesn't know the thing, so the next is tried.
      // With another status, also a refusal such as 400, the search ends.
      if (found && found.status !== 404) return new Response(found.body, found);
    }
    return refusal(404, 'Not Found');
  }

  /** A new thread begins in the workspace that the message names, else in the person's first. */
  async function workspaceOfMessage(
    person: Person,
    body: Record<string, unknown>,
  ): Promise<Workspace | undefined> {
    const own = workspaces.filter(({ roles }) => roles[person.id]);
    if (body.workspaceId)
      return own.find(({ id, slug }) => id === body.workspaceId || slug === body.workspaceId);
    if (!body.threadId) return own[0];
    for (const workspace of own) {
      const chats = await chatsOf(workspace);
      // No list says which thread is where, so one workspace after the other is asked for it in
      // the person's name until one answers 200.
      const thread = asking.run(person, () => chats.route(callOf('GET', `/chat/threads/${body.threadId}`)));
      if ((await thread)?.status === 200) return workspace;
    }
    return undefined;
  }

  // Checks the limits, finds the workspace, begins the turn and then hands back a stream into
  // which `writeReply` writes. The message is counted after `beginTurn`, so one that is refused or
  // can't begin uses nothing up.
  async function send(call: PersonsCall): Promise<Response> {
    const { person } = call;
    const body = await call.json();
    const said = String(body.content ?? '');
    const refused = limits.refuse(person, said);
    if (refused) return refused;
    const workspace = await workspaceOfMessage(person, body);
    if (!workspace) return refusal(404, 'Not Found');
    const chats = await chatsOf(workspace);
    const isReader = workspace.roles[person.id] === 'VIEWER';
    const post = (path: string, sent: object) => asking.run(person, () => step(chats, path, sent));
    try {
      // Nothing is made among files that somebody only reads.
      const turn = await beginTurn(post, isReader ? { ...body, target: null } : body);
      // Has to come before `writeReply`, which reads the last message of this turn's history.
      tellOf(materialsFor(world, person, body.materialIds), turn);
      limits.count(person);
      countMessage(world, call, turn.threadId);
      const stopped = new AbortController();
      // Registered before the stream is returned, so that the stop route finds it from the first
      // event on. A newer turn in the same thread takes the entry over.
      writing.set(turn.threadId, { by: person.id, stopped });
      return eventStream(async (hear) => {
        const request = {
          callId: 'chat.assistant',
          messages: [{ role: 'user' as const, content: said }],
          context: {},
        };
        await writeReply(turn, {
          post,
          send: hear,
          signal: stopped.signal,
          pace: (part) => pace(part, request),
        });
        // By now the entry may belong to a newer reply in the thread; removing that one would
        // leave it without a way to be stopped.
        if (writing.get(turn.threadId)?.stopped === stopped) writing.delete(turn.threadId);
      });
    } catch (error) {
      const { status = 500, message } = error as LocalHttpError;
      return refusal(status, message);
    }
  }

  /** The service's people would read it. Here it only has to name an answer that there is. */
  async function report(call: PersonsCall): Promise<unknown> {
    const { threadId, messageId, reason } = await call.json();
    // A missing id becomes the word `undefined` here, which is truthy, so the threads are searched
    // and the person's first workspace isn't taken by default.
    const workspace = await workspaceOfMessage(call.person, { threadId: String(threadId) });
    const thread =
      workspace &&
      (await asking.run(call.person, async () =>
        (await chatsOf(workspace)).route(callOf('GET', `/chat/threads/${threadId}`)),
      ));
    // Without a thread this parses `{}`, the list stays empty, and the answer is the same 404 as
    // for an unknown message.
    const { messages = [] } = JSON.parse(String(thread?.body ?? '{}')) as { messages?: { id: string }[] };
    if (!messages.some(({ id }) => id === messageId)) return refusal(404, 'Not Found');
    if (typeof reason !== 'string' || !reason) return refusal(400, 'Say what is wrong with it');
    answerReportsOf(world).file(call.person.id, String(messageId), reason);
    return { ok: true };
  }

  const films = slidesFilms(world, async (person, id) => {
    for (const workspace of workspaces.filter(({ roles }) => roles[person.id])) {
      const { uploads } = await chatsOf(workspace);
      const found = await asking.run(person, () => uploads.uploadFile(id));
      if (found) return found;
    }
    return null;
  });

  /** A recording lies among the files of its conversation. */
  async function record({ person, param, json }: PersonsCall): Promise<unknown> {
    const threadId = param('thread');
    const sent = await json();
    const workspace = await workspaceOfMessage(person, { threadId });
    // Whoever only reads gets the same answer as for an unknown thread, and gets it before a
    // folder is made.
    if (!workspace || workspace.roles[person.id] === 'VIEWER') return refusal(404, 'Not Found');
    const chats = await chatsOf(workspace);
    const post = (next: string, body: object) =>
      asking.run(person, () => step(chats, `/chat/threads/${threadId}/${next}`, body));
    const { title = '' } = Object(sent.project) as { title?: string };
    // With a `fileKey` the recording goes beside that file; otherwise the chat is asked for a
    // folder, by the title.
    const target = sent.fileKey
      ? { folderPath: parentOf(String(sent.fileKey)) }
      : ((await post('build-target', { name: title })) as { folderPath: string });
    const made = await recordInto(workspace, person, workspace.store.relOf(target.folderPath), sent);
    // A refusal from `recordInto` is handed on as it is; a recording that was made still has to be
    // made known to the thread.
    return made instanceof Response ? made : post('sound-artifacts', { path: made.key });
  }

  return {
    belongings: (workspace) => [followedChats(workspace, chatsOf)],
    sample: join(import.meta.dirname, 'sample'),
    async end() {
      films.stop();
    },
    routes: {
      '* /slides-video/*': signedIn(films.answer),
      '* /chat/*': signedIn((call) => answer(call)),
      '* /uploads/lup_:upload/*': signedIn((call) => answer(call)),
      'GET /media/raw/:slug/.lumivex/*': signedIn((call) => answer(call)),
      /** For the model of a person's own computer. */
      'POST /chat/device/*': signedIn((call) => answer(call, true)),
      'POST /chat/send': signedIn(send),
      'POST /chat/reports': signedIn(report),
      'POST /chat/threads/:thread/audio': signedIn(record),
      'POST /chat/threads/:thread/stop': signedIn((call) => {
        // Only the person who began the reply stops it here. For others, and when nothing is being
        // written, the call goes to the chats like any other.
        const reply = writing.get(call.param('thread'));
        if (reply?.by !== call.person.id) return answer(call);
        reply.stopped.abort();
        return { stopped: true };
      }),
    },
  };
}

/** Materials are read beside the message that brings them, as attached files are. */
function tellOf(given: ReturnType<typeof materialsFor>, { history }: DeviceTurn): void {
  const last = history.at(-1);
  if (!last || given.length === 0) return;
  // The name stands in an attribute and is escaped for that, while the words go through `defang`.
  // `scripted-reply.ts` matches this layout, with a line break after the opening and before the
  // closing tag.
  const files = given.map(({ name, words }) => `<file name="${escapeHtml(name)}">\n${defang(words)}\n</file>`);
  last.content = `<attached_files>\n${files.join('\n')}\n</attached_files>\n${last.content}`;
}

function chatsOver(
  { hiddenPages, changed }: World,
  workspace: Workspace,
  who: () => Person | null,
  now?: () => number,
): LocalChats {
  const { store, name, roles, id } = workspace;
  const datasets = markedAnswers(workspace, openDatasets(workspace));
  const tables = dataService({ store, datasets, log() {} });
  /** Readers of the workspace don't read what others have answered. */
  const mayAsk = () => (roles[who()?.id ?? ''] ?? 'VIEWER') !== 'VIEWER';
  // Answers in JSON as the tools do, so that `counted` can parse it and finds an empty list.
  const none = async () => JSON.stringify({ datasets: [], error: 'no data here' });
  const loader = createPromptLoader({ promptsRoot: PROMPTS_ROOT, logger: console });
  return new LocalChats({
    films: 'all',
    store,
    now,
    space: SPACE,
    workspaceId: id,
    log() {},
    // What a chat has made may lie in somebody else's private folder by now.
    thumbnailUrl: (key) =>
      isSeen(store, key.slice(store.rules.slug.length + 1)) ? pictureOf(store, key) : null,
    data: {
      hasDatasets: async () => mayAsk() && tables.hasDatasets(),
      listTool: (input) => (mayAsk() ? tables.listTool(input) : none()),
      queryTool: (input) => (mayAsk() ? tables.queryTool(input) : none()),
    },
    identity: () => ({ user: who(), localName: name }),
    prompts: { build: (template, vars) => loader.buildPrompt(template, vars) },
    printPdf: (html) => reportPdf((wanted) => hiddenPages.open(wanted), html),
    filed: (filePath) => changed(workspace, { type: 'created', filePath }),
  });
}

type Call = ReturnType<typeof readCall>;

function callOf(method: string, path: string, body: object = {}, origin?: 'device'): Call {
  const url = new URL(`http://localhost/api/v1${path}`);
  return readCall({ method, url, body: Buffer.from(JSON.stringify(body)), origin });
}

/** One step as the model's side takes it. */
async function step(chats: LocalChats, path: string, body: object): Promise<unknown> {
  const answer = await chats.route(callOf('POST', path, body, 'device'));
  if (!answer) throw new LocalHttpError(404, 'Not Found');
  const value = JSON.parse(String(answer.body));
  // Thrown, so that several steps in a row end at the first that fails, and `send` can turn the
  // status into its refusal.
  if (answer.status >= 400) throw new LocalHttpError(answer.status, value.message);
  return value;
}
