// Asks in which of the person's workspaces something new belongs.
import { X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { Button, IconButton } from '../core/kit/controls/button.tsx';
import { useDialogA11y } from '../core/kit/dialogs/dialog-a11y.ts';
import { holdQuietModal } from '../core/kit/dialogs/quiet-modal.ts';
import { ScrollableOverlayBody } from '../core/kit/dialogs/scrollable-overlay-body.tsx';
import { useTranslation } from '../core/words/provider.tsx';
import type { WorkspaceSummary } from '../core/workspace/active-workspace.ts';
import { workspaceAvatarColor } from '../core/workspace/workspace-colour.ts';
import { shownWorkspaceName, workspaceInitials } from '../core/workspace/workspace-name.ts';
import { GenStreamDock } from '../create/composer/gen-stream-dock.tsx';
import { recordFlowAction } from '../create/run-log/run-log.ts';
import { orderWorkspacesForPicker } from './picker-order.ts';
import './workspace-confirm-overlay.css';

export interface WorkspaceConfirmOverlayProps {
  workspaces: readonly WorkspaceSummary[];
  activeWorkspaceId?: string | null;
  onConfirm(workspace: WorkspaceSummary): void;
  onCancel(): void;
  /** It lies inside the surface on which something is made. */
  embedded?: boolean;
}

/**
 * Clicks and arrow keys only move the choice; Enter, a double click or the primary button hands it
 * to onConfirm. The overlay never closes itself: the caller has to take it away after onConfirm or
 * onCancel.
 */
export function WorkspaceConfirmOverlay(props: WorkspaceConfirmOverlayProps): ReactNode {
  const { workspaces, activeWorkspaceId, onConfirm, onCancel, embedded = false } = props;
  const { t } = useTranslation();
  const titleId = useId();
  const frame = useRef<HTMLDivElement>(null);
  const chosenRow = useRef<HTMLButtonElement>(null);
  const rows = orderWorkspacesForPicker(workspaces, activeWorkspaceId);
  /** Null until the person has chosen one: until then it is the first, whichever that is. */
  const [pickedId, setPickedId] = useState<string | null>(null);
  // Falls back to the first row when the chosen one has left the list, and is undefined only for
  // an empty list, where the button is disabled and Enter does nothing.
  const selected = rows.find(({ id }) => id === pickedId) ?? rows[0];
  // React runs what holdQuietModal returns as the cleanup, at unmount or when embedded changes.
  // The embedded form lies in its surface and holds nothing.
  useEffect(() => (embedded ? undefined : holdQuietModal()), [embedded]);
  // The ref follows the selected row, so that the focus starts on it and the arrow keys work at
  // once.
  useDialogA11y(frame, { onClose: onCancel, initialFocusRef: chosenRow });

  const select = (workspace: WorkspaceSummary): void => {
    // Counts as an action only when the choice changes. Clicking the first row, selected by
    // default, records nothing but still pins its id, so it stays chosen if the order changes.
    if (workspace.id !== selected?.id) {
      recordFlowAction('workspace_select', { personal: workspace.kind === 'PERSONAL' });
    }
    setPickedId(workspace.id);
  };
  const onKeyDown = (event: KeyboardEvent<HTMLElement>): void => {
    // Without preventDefault the browser would also click the focused row. The handler sits on the
    // rows alone, so Enter on Cancel still cancels.
    if (event.key === 'Enter' && selected) {
      event.preventDefault();
      onConfirm(selected);
      return;
    }
    const step = STEPS[event.key];
    if (!step || rows.length === 0) return;
    event.preventDefault();
    // Adding the length keeps the index from going negative: up from the first of three rows is (0
    // - 1 + 3) % 3 = 2, the last one.
    const next = rows[(rows.indexOf(selected!) + step + rows.length) % rows.length]!;
    select(next);
    // The row is already in the page, so it can take the focus before the new choice is drawn; ids
    // are escaped since they stand in a selector.
    event.currentTarget
      .querySelector<HTMLElement>(`[role="radio"][data-ws-id="${CSS.escape(next.id)}"]`)
      ?.focus();
  };

  const sheet = (
    <div
      ref={frame}
      className={embedded ? 'wsc' : 'qd-sheet wsc'}
      role="dialog"
      aria-modal={!embedded}
      aria-labelledby={titleId}
      data-testid="workspace-question"
    >
      <div className="qd-head">
        <h2 className="qd-title" id={titleId}>
          {t('workspace.whereTitle')}
        </h2>
        <IconButton label={t('common.close')} onClick={onCancel}>
          <X size={18} />
        </IconButton>
      </div>
      <ScrollableOverlayBody
        className="wsc-rows"
        role="radiogroup"
        aria-labelledby={titleId}
        onKeyDown={onKeyDown}
      >
        {rows.map((workspace) => (
          <WorkspaceRow
            key={workspace.id}
            workspace={workspace}
            isSelected={workspace === selected}
            rowRef={workspace === selected ? chosenRow : undefined}
            onSelect={() => select(workspace)}
            onConfirm={() => onConfirm(workspace)}
          />
        ))}
      </ScrollableOverlayBody>
      <Dock embedded={embedded}>
        <Button onClick={onCancel}>{t('common.cancel')}</Button>
        <Button look="primary" disabled={!selected} onClick={() => selected && onConfirm(selected)}>
          {t('workspaceConfirm.confirm')}
        </Button>
      </Dock>
    </div>
  );
  if (embedded) return sheet;
  // Presses inside the sheet bubble up to the veil as well; only one on the veil itself cancels.
  return createPortal(
    <div className="qd-veil" onPointerDown={(event) => event.target === event.currentTarget && onCancel()}>
      {sheet}
    </div>,
    document.body,
  );
}

const STEPS: Partial<Record<string, number>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };

/**
 * One row at a time is reached by Tab, the selected one; the arrow keys lead to the others. A
 * double click confirms the row it lands on, whatever is selected by then.
 */
function WorkspaceRow(props: {
  workspace: WorkspaceSummary;
  isSelected: boolean;
  rowRef?: React.Ref<HTMLButtonElement>;
  onSelect(): void;
  onConfirm(): void;
}): ReactNode {
  const { workspace, isSelected, rowRef, onSelect, onConfirm } = props;
  const { id, slug, kind } = workspace;
  const { t } = useTranslation();
  const name = shownWorkspaceName(workspace.name, t);
  const kindLabel = t(kind === 'STANDARD' ? 'workspaceConfirm.shared' : 'workspaceConfirm.private');
  return (
    <button
      ref={rowRef}
      type="button"
      role="radio"
      className="wsc-row"
      aria-checked={isSelected}
      tabIndex={isSelected ? 0 : -1}
      data-ws-id={id}
      onClick={onSelect}
      onDoubleClick={onConfirm}
    >
      <span
        className="wsc-avatar"
        aria-hidden="true"
        data-ws-id={id}
        data-initials={workspaceInitials(name)}
        style={{ backgroundColor: workspaceAvatarColor(workspace) }}
      />
      <span className="wsc-text" data-meta={slug ? `${kindLabel} · @${slug}` : kindLabel}>
        <strong dir="auto">{name}</strong>
      </span>
      <span className="wsc-mark" aria-hidden="true" />
    </button>
  );
}

/**
 * Holds the buttons: in a plain bar for the dialog, in the making surface's own dock when
 * embedded.
 */
export function Dock({ embedded, children }: { embedded: boolean; children: ReactNode }): ReactNode {
  if (!embedded) return <div className="wsc-dock">{children}</div>;
  return (
    <GenStreamDock narrow className="wsc-column">
      {children}
    </GenStreamDock>
  );
}
