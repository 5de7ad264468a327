// What the conversation makes, and in which folder: a chip for what was chosen, and a menu to choose a kind.
import { Folder, Shapes, X } from 'lucide-react';
import type { MouseEvent, ReactNode } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import { KIND_ICON } from '../../core/kinds/kind-tiles.tsx';
import { type CreateKindKey, KIND_NAMES, kindLabelKey, kindNamed } from '../../core/kinds/kinds.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { setConversationTarget, useConversationTarget } from '../store/conversation-target.ts';

export interface TargetChipsProps {
  slug: string;
  /** What this window can make. */
  kinds: readonly CreateKindKey[];
  /** Something else was chosen, or nothing any more. */
  onChange(): void;
}

export function TargetChips({ slug, kinds, onChange }: TargetChipsProps): ReactNode {
  const { t } = useTranslation();
  const menu = useDriveMenu();
  const target = useConversationTarget();
  const chosen = kindNamed('chat', target?.kind ?? '');
  // A target at the workspace's own path counts as no folder: with the slug `acme`, `acme` shows
  // nothing, while a path below it shows its leaf.
  const folder = target && target.folderPath !== slug ? leafOf(target.folderPath) : '';

  /** The words stand alone here, not in a sentence. */
  const named = (kind: CreateKindKey) =>
    t(kindLabelKey(kind)).replace(/^./u, (letter) => letter.toLocaleUpperCase());
  // Choosing and clearing both pass through here, so `onChange` runs after the store has the new
  // target. The dock uses it to put the caret back into the field.
  const set = (next: Parameters<typeof setConversationTarget>[0]) => {
    setConversationTarget(next);
    onChange();
  };
  const choose = (event: MouseEvent) => {
    const rows = kinds.map((kind) => {
      const Icon = KIND_ICON[kind];
      return {
        id: `kind-${kind}`,
        label: named(kind),
        icon: <Icon size={16} aria-hidden="true" />,
        radio: true,
        checked: kind === chosen,
        // Keeps the folder that was chosen before and falls back on the workspace, so picking a
        // kind doesn't move the work elsewhere. The kind is stored under its chat name, which
        // `kindNamed('chat', …)` turns back into a key on the next render.
        onSelect: () =>
          set({ folderPath: target?.folderPath ?? slug, kind: KIND_NAMES[kind].chat, entry: 'menu' }),
      };
    });
    menu.openAt([{ header: t('chat.target.choose') }, ...rows], { el: event.currentTarget, above: true });
  };

  // The icon of a kind goes before the folder's, also when both are chosen.
  const Icon = chosen ? KIND_ICON[chosen] : Folder;
  const words = [chosen && named(chosen), folder && t('chat.target.in', { folder })];
  // Empty words are left out before joining, so a kind alone or a folder alone gets no stray
  // space. With neither, the label is empty and no chip is drawn.
  const label = words.filter(Boolean).join(' ');
  // Chip and menu button can stand side by side: a folder without a kind shows both. Once a kind
  // is chosen the button goes, and the chip's cross brings it back by clearing kind and folder
  // together.
  return (
    <>
      {label && (
        <span className="cht-target" data-testid="chat-target" title={label}>
          <Icon size={15} aria-hidden="true" />
          <span dir="auto">{label}</span>
          <button
            type="button"
            aria-label={t('chat.target.clear', { target: label })}
            onClick={() => set(null)}
          >
            <X size={13} aria-hidden="true" />
          </button>
        </span>
      )}
      {!chosen && kinds.length > 0 && (
        <IconButton label={t('chat.target.choose')} testId="chat-kind" aria-haspopup="menu" onClick={choose}>
          <Shapes size={18} aria-hidden="true" />
        </IconButton>
      )}
      {menu.node}
    </>
  );
}
