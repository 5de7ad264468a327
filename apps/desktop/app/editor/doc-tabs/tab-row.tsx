// One tab in the rail: its name or the field for it, the way to fold its sub-tabs, and its menu.
import { ChevronRight, Ellipsis } from 'lucide-react';
import type { CSSProperties, KeyboardEvent, MouseEvent, ReactNode } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import type { TabDragProps } from './tab-drag.ts';

interface TabRowProps {
  name: string;
  level: number;
  /** It is the one that is shown, or holds that folded. */
  isMarked: boolean;
  isShown: boolean;
  canEdit: boolean;
  /** Not set without sub-tabs. */
  isFolded?: boolean;
  drag: TabDragProps;
  /** Stands in place of the name. */
  nameField: ReactNode;
  onFold(isFolded: boolean): void;
  onShow(event: MouseEvent): void;
  onRename(): void;
  onKeyDown(event: KeyboardEvent<HTMLElement>): void;
  onMenu(button: HTMLElement): void;
}

export function TabRow(props: TabRowProps): ReactNode {
  const { name, level, isMarked, isShown, canEdit, isFolded } = props;
  const { t } = useTranslation();
  return (
    <div
      className="tr-tab"
      data-active={isMarked || undefined}
      style={{ '--tr-depth': level } as CSSProperties}
      {...props.drag}
    >
      {isFolded !== undefined && (
        <button
          type="button"
          className="tr-small tr-fold"
          aria-expanded={!isFolded}
          aria-label={t(isFolded ? 'doc.unfoldTab' : 'doc.foldTab', { name })}
          onClick={() => props.onFold(!isFolded)}
        >
          <ChevronRight size={14} aria-hidden="true" />
        </button>
      )}
      {props.nameField ?? (
        <button
          type="button"
          className="tr-name"
          aria-current={isShown ? 'page' : isMarked ? 'true' : undefined}
          title={name}
          onClick={props.onShow}
          onDoubleClick={() => canEdit && props.onRename()}
          onKeyDown={props.onKeyDown}
        >
          {name}
        </button>
      )}
      {canEdit && (
        <button
          type="button"
          className="tr-small"
          aria-haspopup="menu"
          aria-label={t('doc.tabMenu', { name })}
          onClick={(event) => props.onMenu(event.currentTarget)}
        >
          <Ellipsis size={16} aria-hidden="true" />
        </button>
      )}
    </div>
  );
}
