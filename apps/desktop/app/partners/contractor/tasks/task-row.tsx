// One task: how it stands, and once it is open, its delivery and what was said about it.
import { ChevronDown } from 'lucide-react';
import { type ReactNode, useId, useLayoutEffect, useRef } from 'react';
import type { ContractorTask } from '#shared/service/partners/contractors.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { moneyText } from '../../kit/money-text.ts';
import { StatusPill } from '../../kit/status-badge.tsx';
import { CommentForm } from './comment-form.tsx';
import { TaskComments } from './task-comments.tsx';
import { TaskDelivery } from './task-delivery.tsx';
import { takeStep } from './task-requests.ts';
import { useTaskStep } from './use-task-step.ts';

export interface TaskRowProps {
  task: ContractorTask;
  isOpen: boolean;
  onOpen(isOpen: boolean): void;
  /** They no longer work here. */
  isReadOnly: boolean;
  /** The portal reads everything anew. */
  onChanged(): Promise<void>;
}

export function TaskRow({ task, isOpen, onOpen, isReadOnly, onChanged }: TaskRowProps): ReactNode {
  const { t } = useTranslation();
  const bodyId = useId();
  const toggle = useRef<HTMLButtonElement>(null);
  const lastStatus = useRef(task.status);
  useLayoutEffect(() => {
    if (lastStatus.current === task.status) return;
    lastStatus.current = task.status;
    // The button that was pressed is gone.
    if (document.activeElement === document.body) toggle.current?.focus({ preventScroll: true });
  }, [task.status]);
  const starting = useTaskStep('start a task', () => takeStep(task.id, 'start', task), onChanged);
  return (
    <li className="ct-task" data-open={isOpen || undefined}>
      <div className="ct-task-head">
        <button
          ref={toggle}
          type="button"
          aria-expanded={isOpen}
          aria-controls={bodyId}
          onClick={() => onOpen(!isOpen)}
        >
          <ChevronDown size={16} aria-hidden="true" />
          <span>{t('contractor.task.name', { number: task.seq })}</span>
        </button>
        <StatusPill status={task.status} label={t(`contractor.status.${task.status}`)} />
        <span className="ct-pay">{moneyText({ cents: task.payAmountCents, currency: task.currency })}</span>
        {task.status === 'OPEN' && !isReadOnly && (
          <Button
            look="outline"
            busy={starting.isBusy}
            onClick={async () => {
              await starting.run();
              // What comes next stands there, or why it was refused.
              onOpen(true);
            }}
          >
            {t('contractor.task.start')}
          </Button>
        )}
      </div>
      <div id={bodyId} className="ct-task-body" hidden={!isOpen}>
        {isOpen && (
          <>
            {starting.failure && (
              <p role="alert" className="pk-failure">
                {starting.failure}
              </p>
            )}
            {task.goal && <p dir="auto">{task.goal}</p>}
            <TaskDelivery task={task} isReadOnly={isReadOnly} onChanged={onChanged} />
            <TaskComments comments={task.comments} />
            {!isReadOnly && <CommentForm taskId={task.id} onSent={onChanged} />}
          </>
        )}
      </div>
    </li>
  );
}
