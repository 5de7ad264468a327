/*
 * Sends requests through the skill routes, a real session manager and its pool to a scripted
 * engine, and compares the parsed bodies. The engine tells a translation from proofreading by the
 * `<language>` tag in the prompt. Manager and engine are stopped even when an expectation fails.
 */
import { expect, test } from 'vitest';
import { startScriptedEngine } from '../engine/test-engine.ts';
import type { DeviceTaskTools } from '../routes/task-tools.ts';
import { SessionManager } from '../sessions/session-manager.ts';
import { sessionPool } from '../sessions/session-pool.ts';
import { skillRoutes } from './skill-routes.ts';

const context = { owner: 1, signal: new AbortController().signal, chunk() {} };
const issue = { p: 1, original: 'teh', suggestion: 'the', reason: '', kind: 'spelling' };

test('mistakes that were told before a long answer was cut off count; a translation goes in runs', async () => {
  const engine = await startScriptedEngine({
    answer({ prompt, maxTokens }) {
      if (prompt.includes('<language>')) return JSON.stringify([{ i: 1, html: 'Salz' }]);
      // One whole issue, then a second whose quote runs on for `maxTokens` words and is never
      // closed. Only the first can be read.
      return `{"issues":[${JSON.stringify(issue)},{"p":1,"original":"${'word '.repeat(maxTokens)}`;
    },
  });
  const manager = new SessionManager({ client: engine.client });
  const prompts = { build: (name: string) => name, variantOf: (system: string) => system };
  const routes = skillRoutes({ manager, pool: sessionPool(manager, 3), prompts } as unknown as DeviceTaskTools);
  const ask = async (path: keyof typeof routes, body: Record<string, unknown>) =>
    JSON.parse((await routes[path]!(body, context)).body!);
  try {
    const blocks = [{ key: 'a', text: 'It is teh end' }];
    expect(await ask('/ai/doc-tools/proofread', { blocks })).toEqual({
      issues: [{ key: 'a', original: 'teh', suggestion: 'the', reason: '', kind: 'spelling' }],
    });
    // Each run numbers its pieces from 1, so the one scripted answer with `i` 1 fits both. If the
    // two went in a single run, only "a" would come back.
    const segments = ['a', 'b'].map((key) => ({ key, html: 'salt '.repeat(200) }));
    expect(await ask('/ai/doc-tools/translate', { segments, to: 'de' })).toEqual({
      segments: ['a', 'b'].map((key) => ({ key, html: 'Salz' })),
    });
  } finally {
    manager.dispose();
    await engine.stop();
  }
});
