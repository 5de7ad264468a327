/** Joins the placeholders of a frame with the shell, which follows the jobs that make their elements. */
import type { ElementSurface } from '#shared/page/making/element-job.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { getOrAssignElementId } from '../../core/identity/element-ids.ts';
import { __lxEnsureReactiveScripts } from '../../documents/forms/runtime-scripts.ts';
import { keyboardBackAfterLanded, returnCaretBeside } from '../target/caret-back.ts';
import { initPendingBlocks, type PendingBlocks, type PendingHost } from './pending-blocks.ts';
import { blockWithPendingId } from './placeholder.ts';
import { pendingRequest } from './request.ts';

/**
 * Wires both directions: what the blocks ask for is posted to the host, and what the host reports
 * is handed to the blocks by pending id.
 */
export function installPendingBlocks(suggest?: PendingHost['suggest']): PendingBlocks {
  const blocks = initPendingBlocks({
    ...(suggest && { suggest }),
    // A function, so that the flag is read at each question and not once at installation.
    readOnly: () => __EDITOR_READONLY,
    start(block) {
      const ele = getOrAssignElementId(block);
      // The id comes last in the spread, so it wins over a field of the same name in the request.
      postToHost('element-create:request', { ...pendingRequest(block, surfaceOf(block)), ele });
    },
    follow(pendingId, jobId) {
      const block = blockWithPendingId(pendingId);
      // The block may no longer be found; the job is then followed by its pending id alone,
      // without an element id.
      const ele = block && getOrAssignElementId(block);
      postToHost('element-create:follow', { pendingId, jobId, ...(ele && { ele }) });
    },
    stop: (pendingId) => postToHost('element-create:stop', { pendingId }),
    removed: (parent, index, { returnCaret }) => returnCaret && returnCaretBeside(parent, index),
    writeOn: keyboardBackAfterLanded,
    ensureRuntime: __lxEnsureReactiveScripts,
  });
  onHostMessage('element-create:state', ({ pendingId, state }) => blocks.setState(pendingId, state));
  onHostMessage('element-create:landed', ({ pendingId, usesRuntime }) =>
    blocks.landed(pendingId, { usesRuntime: usesRuntime === true }),
  );
  onHostMessage('element-create:start', (payload) => {
    // The payload is taken as unknown here: a missing one, or an id that is no string, starts
    // nothing.
    const id = (payload as { pendingId?: unknown } | null)?.pendingId;
    if (typeof id === 'string') blocks.start(id);
  });
  return blocks;
}

/**
 * The slide is looked for first, so a block inside both a slide and a document tab counts as part
 * of a deck.
 */
function surfaceOf(block: Element): ElementSurface {
  if (block.closest('[data-lumivex-slide]')) return 'deck';
  return block.closest('[data-lx-doc-tab]') ? 'doc' : 'page';
}
