// A request that brings materials of the workspace along, wherever it is taken up: in the chat, or by the questions before a build.
import { askChatWith } from '../../core/chat-prefill.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { setAttachments } from '../creating/flow/attachments.ts';

export function askWithMaterials(ids: readonly string[], ask: () => void): void {
  if (ids.length === 0) {
    ask();
    return;
  }
  const wsSlug = activeWorkspace.get()?.slug;
  // The questions look there as soon as they begin.
  setAttachments({ ids, wsSlug });
  if (askChatWith(ids, ask)) setAttachments({ ids: [], wsSlug });
}
