// The quick actions of the card, for each thing that it can be about.
import { ClipboardPaste, Copy, Group, MessageSquarePlus, Pin, Scissors, Trash2, Ungroup } from 'lucide-react';
import type { ContextMenuContext } from '#shared/frame/element-selection.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { ClipboardAction, MenuActions, SelectedWords } from '../frame/menu-actions.ts';
import type { MenuSubject } from './menu-subject.ts';
import type { QuickAction } from './quick-actions.tsx';

/**
 * Each id also picks the icon and ends the translation key, so a new one needs an entry in ICONS
 * and a text under "contextMenu.".
 */
type ChoiceId = ClipboardAction | 'group' | 'ungroup' | 'comment' | 'pin';

/** A table that lost one cell is broken: its rows and columns have tools of their own. */
const CHOICES: Readonly<Record<MenuSubject, readonly ChoiceId[]>> = {
  element: ['copy', 'cut', 'paste', 'comment', 'pin', 'delete'],
  several: ['copy', 'cut', 'paste', 'group', 'ungroup', 'comment', 'delete'],
  words: ['copy', 'cut', 'comment', 'pin', 'delete'],
  cell: ['comment', 'pin'],
  page: ['paste', 'comment'],
};

const ICONS = {
  copy: Copy,
  cut: Scissors,
  paste: ClipboardPaste,
  group: Group,
  ungroup: Ungroup,
  comment: MessageSquarePlus,
  pin: Pin,
  delete: Trash2,
};

export interface ChoiceSource {
  context: ContextMenuContext;
  subject: MenuSubject;
  actions: MenuActions;
  canComment?: boolean;
  words?: SelectedWords | null;
}

/**
 * The order in CHOICES is the order of the result; filtering only leaves gaps out. Delete is
 * marked as the end action, which the row draws apart from the others.
 */
export function quickChoices(source: ChoiceSource, t: Translate): QuickAction[] {
  return CHOICES[source.subject]
    .filter((id) => isOffered(id, source))
    .map((id) => {
      const Icon = ICONS[id];
      return {
        id,
        label: t(`contextMenu.${id}`),
        icon: <Icon size={17} aria-hidden="true" />,
        ...(id === 'delete' ? { danger: true, end: true } : {}),
        onClick() {
          choose(id, source);
          source.actions.onClose({ keepSelection: true });
        },
      };
    });
}

/**
 * Comment, group, ungroup and pin have conditions of their own, whatever the subject is. Only
 * clipboard choices get past them, so the order of these checks matters.
 */
function isOffered(id: ChoiceId, { context, subject, actions, canComment, words }: ChoiceSource): boolean {
  if (id === 'comment') return Boolean(canComment);
  if (id === 'group') return Boolean(context.groupable);
  // Every selected element must be a group, and a selection that can be grouped is ruled out, so
  // group and ungroup never show together.
  if (id === 'ungroup')
    return context.multi === true && !context.groupable && context.elements.every((el) => el.ungroupable);
  if (id === 'pin') return actions.offers('pin-context');
  // For words, offers() isn't asked; the text decides. "one\ntwo" leaves only copy, text that was
  // cut short leaves nothing, and so does a range whose words are not known.
  if (subject !== 'words') return actions.offers(id);
  // Text over several blocks is copied here, and taken away with a key: the page then joins what is left.
  return Boolean(words && !words.isCut && (id === 'copy' || !words.text.includes('\n')));
}

function choose(id: ChoiceId, { context, subject, actions, words }: ChoiceSource): void {
  if (id === 'pin') {
    actions.onAIAction('pin-context', context);
  } else if (id === 'group') {
    actions.onToolbarAction({ command: 'groupElements' });
  } else if (id === 'ungroup') {
    actions.onToolbarAction({ command: 'ungroupElement' });
  } else if (id === 'comment') {
    // Only a comment on a single element names its target. For words or several elements the
    // command goes without one.
    const isOne = !context.multi && subject !== 'words';
    actions.onToolbarAction({ command: 'comment', ...(isOne ? { target: context.cssSelector } : {}) });
  } else if (id === 'delete' && subject === 'several') {
    // Several elements are deleted through an action that takes the whole context. Deleting one
    // element or words falls to the clipboard branch below.
    actions.onAIAction('delete-multi', context);
  } else {
    actions.onClipboardAction(id, words ?? undefined);
  }
}
