// Vyr's side of a chat on this computer: reads the conversation, calls the workspace's tools, and writes the reply. The chat's
// keeper begins each turn and hears how it ended, whatever happens.
import type { DeviceToolAnswer, DeviceTurn, DeviceTurnEnd } from '#shared/chat/device-turn.ts';
import { toolEvent } from '#shared/chat/tool-events.ts';
import { routingManifest } from '#shared/device-ai/routing/manifest.ts';
import { DeviceApiError } from '../device-api.ts';
import { AskFailure } from '../jobs/ask-model.ts';
import { runToolJob } from '../jobs/run-job.ts';
import type { DeviceRouteContext } from '../registry.ts';
import { errorShape, streamedRoute } from '../routes/streamed-route.ts';
import type { DeviceRoutes, DeviceTaskTools } from '../routes/task-tools.ts';
import { ROLE_BUDGETS } from '../scheduling/context-budget.ts';
import type { ToolResult } from '../sessions/session-types.ts';
import { fitConversation } from './conversation.ts';
import { callPlainTools } from './plain-tools.ts';
import { parseReplies, RepliesStreamFilter } from './replies.ts';
import { serverToolInput } from './tool-input.ts';

type Send = (event: object) => void;

/** For what the tools answer. */
const ROOM_FOR_RESULTS = 3000;
/** Texts that are counted together can have more tokens than each alone. */
const SPARE = 50;

export function chatRoutes(tools: DeviceTaskTools): DeviceRoutes {
  const chats = new Map<number, DeviceChat>();
  const chatFor = (owner: number): DeviceChat => {
    const chat = chats.get(owner) ?? new DeviceChat(tools, owner);
    chats.set(owner, chat);
    return chat;
  };
  return {
    '/chat/send': streamedRoute((body, send, { owner, signal }) => chatFor(owner).send(body, send, signal), {
      log: tools.log,
      line: '[chat-device] send failed',
      event: { type: 'error', code: 'device' },
    }),
    '/chat/stop': async ({ threadId }, { owner }) => ({
      status: 200,
      body: JSON.stringify({ stopped: chatFor(owner).stop(String(threadId)) }),
    }),
  };
}

export class DeviceChat {
  readonly #tools: DeviceTaskTools;
  readonly #owner: number;
  /**
   * Holds the controller of the reply being written in each thread. An entry is set once the
   * keeper has begun the turn, and `send` takes it away when that turn ends.
   */
  readonly #running = new Map<string, AbortController>();

  constructor(tools: DeviceTaskTools, owner: number) {
    this.#tools = tools;
    this.#owner = owner;
  }

  /** Tells whether there was something to stop. */
  stop(threadId: string): boolean {
    const running = this.#running.get(threadId);
    // Aborting only gives the signal. The entry stays until `send` has wound up, so a second stop
    // before that also gives true.
    running?.abort();
    return running !== undefined;
  }

  /**
   * Once the keeper has begun a turn, the `finally` below posts its finish, whether the writing
   * succeeds, fails or is stopped. A refused beginning returns early, because there is no turn to
   * finish.
   */
  async send(body: Record<string, unknown>, send: Send, signal: DeviceRouteContext['signal']): Promise<void> {
    const turn = await this.#begin(body, send, signal);
    if (!turn) return;
    const pass = (events: readonly object[] | undefined) => {
      for (const event of events ?? []) send(event);
    };
    pass(turn.events);
    const stopped = new AbortController();
    // A new message in a thread takes the place of the reply still being written there.
    this.#running.get(turn.threadId)?.abort();
    this.#running.set(turn.threadId, stopped);
    const reply = new ReplyText(send);
    // Stands for a failure unless `#write` returns or the catch finds that the reply was stopped.
    let status: DeviceTurnEnd['status'] = 'error';
    try {
      // Either signal ends the work. They are kept apart because the `finally` must tell a
      // person's stop from a request that went away.
      status = await this.#write(turn, reply, pass, AbortSignal.any([signal, stopped.signal]));
    } catch (error) {
      const code = error instanceof AskFailure ? error.code : 'device';
      // A stop can surface as another kind of error, such as a broken off post, so the controller
      // is asked as well as the code.
      if (code === 'cancelled' || stopped.signal.aborted) status = 'stopped';
      else {
        this.#tools.log.warn(`[chat-device] answer failed ${errorShape(error)}`);
        send({ type: 'error', code });
      }
    } finally {
      // Nobody has stopped a reply whose window was loaded again: it can be asked for once more.
      if (status === 'stopped' && !stopped.signal.aborted) status = 'error';
      // A newer message may have put its own controller here. Deleting that one would leave its
      // reply out of reach of `stop`.
      if (this.#running.get(turn.threadId) === stopped) this.#running.delete(turn.threadId);
      const end: DeviceTurnEnd = { ...reply.end(), status };
      // The post gets no signal: after a stop both may be aborted, and the keeper must still hear
      // of the end.
      const answer = await this.#post(`/chat/device/${turn.turnId}/finish`, end);
      pass((answer as { events?: object[] } | null)?.events);
    }
  }

  /** Null when the keeper refuses the message. */
  async #begin(body: object, send: Send, signal: AbortSignal): Promise<DeviceTurn | null> {
    try {
      return (await this.#post('/chat/device/begin', body, signal)) as DeviceTurn;
    } catch (error) {
      // Only a refusal by the API becomes an event, with its status as the code: a 409 is sent as
      // '409'. Other errors go on to the caller.
      if (!(error instanceof DeviceApiError)) throw error;
      this.#tools.log.warn(`[chat-device] not begun ${errorShape(error)}`);
      send({ type: 'error', code: String(error.status) });
      return null;
    }
  }

  /**
   * Tools are used in one of two ways. A model that can call them gets them with its job; for
   * another, `callPlainTools` runs them first and their results are added to the window. Both ways
   * go through `call`.
   */
  async #write(
    turn: DeviceTurn,
    reply: ReplyText,
    pass: (events: readonly object[] | undefined) => void,
    signal: AbortSignal,
  ): Promise<DeviceTurnEnd['status']> {
    const { manager, pool, prompts } = this.#tools;
    const { history, making, vars, tools, threadId, turnId } = turn;
    const call = async (name: string, args: Record<string, unknown>): Promise<string> => {
      // The event and the post get the same tidied input, so the window shows what the tool is
      // really asked.
      const input = serverToolInput(name, args);
      pass([toolEvent(name, input)]);
      const answer = await this.#post(`/chat/device/${turnId}/tool`, { name, input }, signal).catch((error) => {
        // It was stopped from another window: the model would go on without the tool.
        if (error instanceof DeviceApiError && error.status === 404) this.stop(threadId);
        // After a 404 the thread's controller is already aborted, so an error that gets back to
        // `send` counts as a stop.
        throw error;
      });
      const { content, events } = answer as DeviceToolAnswer;
      pass(events);
      return content;
    };
    // The history is fitted into a smaller budget when tools are offered, so 3000 tokens stay free
    // for their results.
    const budget = ROLE_BUDGETS.chat.windowTask - (tools.length > 0 ? ROOM_FOR_RESULTS : 0);
    const fitted = await fitConversation(history, budget, (text) => manager.countTokens(text), making);
    const { task } = fitted;
    let { window } = fitted;
    const ownCalls = tools.length > 0 && (await manager.canCallTools());
    if (tools.length > 0 && !ownCalls)
      window += await callPlainTools(this.#tools, {
        owner: this.#owner,
        key: `tools:${threadId}`,
        signal,
        call,
        tools,
        conversation: window + task,
        room: ROLE_BUDGETS.chat.windowTask - (await manager.countTokens(window + task)) - SPARE,
      });
    const session = await pool.get({
      role: 'chat',
      variant: prompts.variantOf(prompts.build('chat/assistant', vars)),
      key: `chat:${threadId}`,
      priority: 'fg',
      owner: this.#owner,
    });
    if (!session) throw new AskFailure('busy');
    const done = await runToolJob(
      manager,
      session,
      {
        rev: { stable: pool.set(session, 'stable', ''), window: pool.set(session, 'window', window) },
        task,
        ...routingManifest.calls['chat.assistant'].device,
        ...(ownCalls && { tools }),
      },
      {
        onToken: (text) => reply.add(text),
        onRetract: () => reply.retract(),
        onToolCall: async ({ name, args }): Promise<ToolResult> => ({ content: await call(name, args) }),
      },
      signal,
    );
    // A job that was turned away has no status. The session is unclaimed here before the failure
    // is thrown, and each reason but 'too_large' is told as 'busy'.
    if ('rejected' in done) {
      pool.unclaim(session);
      throw new AskFailure(done.rejected === 'too_large' ? 'too_large' : 'busy');
    }
    // Returned, not thrown, so no error event is sent. `send` still turns it into 'error' when its
    // stop controller was not aborted.
    if (done.status === 'cancelled') return 'stopped';
    if (done.status === 'error') throw new AskFailure(done.error === 'too_large' ? 'too_large' : 'device');
    return 'complete';
  }

  #post(path: string, body: object, signal?: AbortSignal): Promise<unknown> {
    return this.#tools.post(this.#owner, path, body, signal);
  }
}

/** The reply as it arrives, without the replies that it proposes to the person. */
class ReplyText {
  readonly #send: Send;
  #filter = new RepliesStreamFilter();
  /**
   * Grows only together with the deltas, so the text given to the keeper is what the window was
   * shown, trimmed.
   */
  #text = '';

  constructor(send: Send) {
    this.#send = send;
  }

  add(piece: string): void {
    // A piece may show less than it holds: of 'Hi <rep' only 'Hi ' goes out, and '<rep' waits for
    // the next piece.
    this.#show(this.#filter.push(piece));
  }

  /** What came so far was no answer. */
  retract(): void {
    // The old filter may hold half a tag or a finished block, which would otherwise leak into the
    // next attempt.
    this.#filter = new RepliesStreamFilter();
    if (this.#text) this.#send({ type: 'retract' });
    this.#text = '';
  }

  end(): Pick<DeviceTurnEnd, 'text' | 'replies'> {
    // The tail must be shown before the text is read, or letters still held back would be missing
    // from it.
    const { tail, block } = this.#filter.finish();
    this.#show(tail);
    return { text: this.#text.trim(), replies: parseReplies(block) };
  }

  #show(text: string): void {
    if (!text) return;
    this.#text += text;
    this.#send({ type: 'delta', text });
  }
}
