/** What Vyr lands is one undo step, with everything that goes along: new boxes, blocks behind the line, a box that grew. */
import { clearDeckPlaceholder } from '../../core/selection/deck-placeholder.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { HostTyping } from '../../editing/session/host-typing.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';
import { besideTyping, changeAsStep } from '../../editing/session/text-session.ts';

/** Answers whether the page changed. */
export function landAsOneStep(label: string, change: () => void): boolean {
  const host = editingElement;
  if (host?.matches(DOC_TAB)) return changeAsStep(label, change);
  // Editing commands send no `beforeinput`, which would take the prompt away.
  if (host) clearDeckPlaceholder(host);
  const around = host?.closest<HTMLElement>('[data-lumivex-slide]') ?? host?.parentElement ?? document.body;
  return besideTyping(() => {
    const record = new HostTyping(around);
    // The open element's own record would post the same once more.
    addEventListener('input', keepFromSession, true);
    try {
      change();
      record.take();
      return record.commit(label);
    } finally {
      removeEventListener('input', keepFromSession, true);
      record.stop();
    }
  });
}

function keepFromSession(event: Event): void {
  event.stopImmediatePropagation();
}
