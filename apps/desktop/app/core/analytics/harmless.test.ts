// Nothing that a person writes, and nobody's name or address, leaves with what is counted: here careless callers put
// them into every field of every road.
import { afterEach, expect, it, vi } from 'vitest';
import { censusOf, gateEditorAiProps } from '#shared/telemetry/editor-ai.ts';
import { maskMessage } from '#shared/telemetry/message-mask.ts';
import { gateMotionPlayedProps } from '#shared/telemetry/motion-play.ts';
import { closeTestPage, openTestPage } from './test-page.ts';

afterEach(closeTestPage);

/** All have a part that nothing else has. */
const WRITTEN = [
  'Dear Quillonby, the plan is off',
  'Zoë Quillonby',
  'zoe.quillonby@example.com',
  'https://quillonby.example.com/zoe?key=1',
  '12 Quillonby Road, Whitby',
  'harbour/Letters to Quillonby/index.html',
  'harbour/Quillonby/index.html',
  '/app/harbour/Quillonby',
  'Квиллонби Quillonby',
];

it.each(WRITTEN)('"%s" stays here', async (text) => {
  // Encoded, a text with slashes or a question mark stays within one segment of the address
  // instead of changing its shape.
  const path = encodeURIComponent(text);
  // Consent is given from the start; without it track would hold or drop the events, and nothing
  // would be there to examine.
  const page = openTestPage({
    choice: 'all',
    address: `https://app.lumivex.test/app/${path}/${path}?q=${path}#${path}`,
    referrer: `https://mail.example/${path}?q=${path}`,
  });
  // Imported only now, because openTestPage resets the modules and stubs the globals. Queues,
  // timers and listener flags live in module variables, so each text needs fresh ones.
  const { track } = await import('./track.ts');
  const { trackFeature } = await import('./feature-use.ts');
  const segments = await import('../engagement/segments.ts');
  const waits = await import('../engagement/generation-wait.ts');
  const { noteFriction, openFriction } = await import('../engagement/friction.ts');
  const { beaconRuntimeError } = await import('../boot/crash-report.ts');
  const { shapeStoredPath } = await import('#shared/telemetry/address-shapes.ts');

  const everywhere = { surface: text, status: text, pageId: text, workspaceId: text };
  track('page_made', { ...everywhere, properties: { title: text, parts: [text, { name: text }], utm: text } });
  track(text);
  track('surface_visited', { properties: { landingPath: shapeStoredPath(location.href) } });
  // Neither value gets through: no text here fits the VARIANT pattern, and Number.isFinite is
  // false for a string, so both properties are left out.
  trackFeature('media.upload', { variant: text, n: text as unknown as number });
  // The cast gets past the compiler; isFeature turns the id away at run time.
  trackFeature(text as 'media.upload');

  segments.setPageKind(text);
  segments.enterSegment('editor', { mode: text, pageId: text, dialog: text, entry: text });
  segments.noteEditKind(text);
  segments.noteElementChanged({ eleId: text, beforeLen: 0, afterLen: text.length });
  segments.enterSegment(text);
  page.dispatchEvent(new Event('keydown'));
  waits.beginGenWait(text, text);
  waits.settleGenWait(text, 'failed', text);
  noteFriction({ kind: text, code: text, area: text, msToResolve: 1, resolution: text });
  openFriction({ kind: text }).resolve(text);
  segments.enterSegment('drive');

  const aid = {
    feature: text,
    action: text,
    kind: text,
    block: text,
    id: text,
    chars: text,
    text,
    forced: text,
  };
  track('editor_ai', { properties: gateEditorAiProps(aid) });
  track('motion_played', {
    properties: gateMotionPlayedProps({ play: text, surface: text, title: text, pct: text }),
  });
  track('page_error', {
    properties: {
      message: maskMessage(`Could not read "${text}"`),
      rows: censusOf(gateEditorAiProps({ ...aid, feature: 'at_menu' })),
    },
  });

  beaconRuntimeError(new Error(`Could not read "${text}"`));
  // A minute on the fake clock outlasts the 5 s delay of the event buffer and the 10 s delay of
  // the count buffers, so both send by timer first.
  await vi.advanceTimersByTimeAsync(60_000);
  page.dispatchEvent(new Event('pagehide'));
  // The fake beacon reads its Blob asynchronously before it writes to `sent`, so the check can't
  // follow pagehide directly.
  await vi.advanceTimersByTimeAsync(60_000);
  const left = decodeURIComponent(JSON.stringify(page.sent.map(({ address, body }) => [address, body])));
  const names = page.events().map(({ name }) => name);
  // Guards against an empty success: if these events hadn't left, finding no name in them would
  // prove nothing.
  expect(names).toEqual(
    expect.arrayContaining([
      'app_dwell',
      'edit_burst',
      'gen_outcome',
      'friction',
      'page_made',
      'runtime_error',
    ]),
  );
  // Ignores case, since a variant is lowercased on its way. The characters around a match show in
  // the failure where the text got out.
  expect(left.match(/.{0,60}quillonby.{0,10}/gi)).toBeNull();
});
