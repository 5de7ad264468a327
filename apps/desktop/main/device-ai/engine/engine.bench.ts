// What a person waits for this computer's own model, against the same prompts sent straight to the engine. Measured where
// LX_DEVICE_ENGINE and LX_DEVICE_MODEL name an engine and its model.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Measure } from '#shared/measure.ts';
import { engineSharing } from '../scheduling/engine-sharing.ts';
import { SessionManager } from '../sessions/session-manager.ts';
import type { JobDone } from '../sessions/session-types.ts';
import { type EngineConnection, engineTransport } from './connection/transport.ts';
import { EngineSupervisor } from './process/supervisor.ts';

const { LX_DEVICE_ENGINE: binaryPath, LX_DEVICE_MODEL: modelPath } = process.env;
const ROUNDS = 9;
const SLOTS = 2;
const WRITTEN = 200;
const SENTENCE = 'The tide comes in twice a day and takes the marks of the birds along. ';

interface Waited {
  first: number;
  /** For each token after the first. */
  each: number;
}

/**
 * Holds the promise and not its result, so both measures share one run of the engine, even when
 * the second asks before the first has finished. A failed run is kept too, and both then fail
 * alike.
 */
let measured: Promise<{ ours: Waited; bare: Waited }> | undefined;
const figures = () => (measured ??= measure());
const aim = { times: 1.1 };

export const measures: Measure[] =
  binaryPath && modelPath
    ? [
        {
          name: 'this computer’s model: until the first word, against a bare request, ms',
          run: async () => {
            const { ours, bare } = await figures();
            return { ours: ours.first, reference: bare.first, aim };
          },
        },
        {
          name: 'this computer’s model: for each token, against a bare request, ms',
          run: async () => {
            const { ours, bare } = await figures();
            return { ours: ours.each, reference: bare.each, aim };
          },
        },
      ]
    : [];

/**
 * Starts a real engine in a temporary folder and sends it each prompt twice: once through the
 * session manager, then as a plain HTTP request with the same body. Both ways are timed by the
 * same function.
 */
async function measure(): Promise<{ ours: Waited; bare: Waited }> {
  const userDataPath = mkdtempSync(join(tmpdir(), 'lx-engine-bench-'));
  const quiet = { info() {}, warn() {}, debug() {}, isLevelEnabled: () => false };
  // Neither has a value until the supervisor calls the transport function below: that sets the
  // connection, and each streamed request then sets the body.
  let connection!: EngineConnection;
  let sent!: object;
  const supervisor = new EngineSupervisor(
    {
      userDataPath,
      binaryPath: binaryPath!,
      engine: { modelPath: modelPath!, slots: SLOTS, ctxPerSlot: 8192, kvType: 'q8_0' },
    },
    {
      logger: quiet,
      transport(place) {
        connection = place;
        const transport = engineTransport(place);
        return {
          ...transport,
          // Notes the body on its way to the engine and passes it on unchanged, so that the bare
          // request can repeat exactly what the session manager made of the prompt.
          stream: (path, body, signal) => transport.stream(path, (sent = body), signal),
        };
      },
    },
  );
  try {
    const client = await supervisor.start();
    const { scheduler, admission } = engineSharing({ supervisor, slots: SLOTS, budgetGiB: 16 });
    const rolePrefix = () => ({ system: `You go on with a text. ${SENTENCE.repeat(20)}` });
    const manager = new SessionManager({ client, scheduler, admission, rolePrefix, log: quiet });
    const opening = { role: 'suggest', priority: 'fg', workspaceId: '', docId: '' } as const;
    const session = await manager.open(opening);
    // Something other than a session's id can come back, and there would be nothing to measure
    // then.
    if (typeof session !== 'string') throw new Error('No session');
    manager.setContext(session, { seg: 'stable', text: SENTENCE.repeat(30), rev: 1 });

    const ours = (round: number) => {
      // The round's number comes first, so the window differs from the last round's from its first
      // character on, while the stable part stays the same.
      const text = `${round} ${SENTENCE.repeat(10)}`;
      manager.setContext(session, { seg: 'window', text, rev: round });
      return timed(
        (heard) =>
          new Promise((done) => {
            // The grammar asks for exactly 400 characters, twice the limit of 200 tokens, so the
            // model can't end its answer after a few words.
            const task = { task: 'Go on.', maxTokens: WRITTEN, grammar: `root ::= [a-z ]{${WRITTEN * 2}}` };
            const events = { token: heard, toolCall() {}, done };
            // The revisions named here are those given to setContext: 1 for the stable text, which
            // is set once, and the round's number for the window.
            manager.generate(session, { ...task, rev: { stable: 1, window: round } }, events);
          }),
      );
    };
    const bare = () =>
      timed(async (heard) => {
        // The slot is written after the copied body and so replaces any slot named there. With two
        // slots it is slot 1.
        const answer = await fetch(`http://127.0.0.1:${connection.port}/completion`, {
          method: 'POST',
          headers: { authorization: `Bearer ${connection.apiKey}`, 'content-type': 'application/json' },
          body: JSON.stringify({ ...sent, id_slot: SLOTS - 1 }),
        });
        let text = '';
        for await (const piece of answer.body!.pipeThrough(new TextDecoderStream())) {
          // Called for every piece, but only the first call sets the time.
          heard();
          text += piece;
        }
        // Counts the marks in the whole text, since a mark can be split between two pieces.
        // Splitting at n marks gives n + 1 parts, hence the subtraction.
        return { usage: { writeTokens: text.split('"stop":false').length - 1 } };
      });
    // Our request has to come first in each pair, because the bare one repeats its body. Ten
    // rounds run, and the first is left out below, which leaves nine.
    const waits: [Waited, Waited][] = [];
    // The first fills both slots.
    for (let round = 1; round <= ROUNDS + 1; round++) waits.push([await ours(round), await bare()]);
    // The least that it took: other programs only add to it.
    const least = (which: 0 | 1, what: keyof Waited) =>
      Math.min(...waits.slice(1).map((pair) => pair[which][what]));
    const both = (which: 0 | 1) => ({ first: least(which, 'first'), each: least(which, 'each') });
    manager.dispose();
    return { ours: both(0), bare: both(1) };
  } finally {
    // The engine is stopped before its folder is deleted, also when a round has failed.
    await supervisor.stop();
    rmSync(userDataPath, { recursive: true, force: true });
  }
}

/**
 * Splits the wait at the first piece heard. If that comes after 500 ms and the answer of 200
 * tokens ends at 2490 ms, the rest took 1990 ms for 199 tokens, or 10 ms each. An answer of one
 * token divides by 1 and not by 0.
 */
async function timed(
  ask: (heard: () => void) => Promise<{ usage: Pick<JobDone['usage'], 'writeTokens'> }>,
): Promise<Waited> {
  const start = performance.now();
  let first = 0;
  const { usage } = await ask(() => (first ||= performance.now()));
  return { first: first - start, each: (performance.now() - first) / Math.max(1, usage.writeTokens - 1) };
}
