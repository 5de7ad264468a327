// The field in which a request is written, as it looks. What is typed there is kept by `RequestComposer`.
import { ArrowUp } from 'lucide-react';
import type { KeyboardEvent, ReactNode, RefObject } from 'react';
import type { CreateKindKey } from '../../core/kinds/kinds.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { RequestField } from '../../core/kit/request/request-field.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { MAX_PROMPT_CHARS } from '../links/prompt-limits.ts';
import { RequestSendKeys } from './headline.tsx';
import { KindTag } from './kind-tag.tsx';
import './composer.css';

export interface RequestBoxProps {
  field: RefObject<HTMLTextAreaElement | null>;
  value: string;
  kind: CreateKindKey | null;
  placeholder: string;
  /** Tab takes what the empty field proposes. */
  takesTab?: boolean;
  isBusy: boolean;
  canSend: boolean;
  materials?: ReactNode;
  onWrite(value: string): void;
  onKeyDown?(event: KeyboardEvent<HTMLTextAreaElement>): void;
  onClearKind(): void;
  onSend(): void;
}

export function RequestBox(props: RequestBoxProps): ReactNode {
  const { field, value, kind, isBusy, canSend } = props;
  const { t } = useTranslation();
  return (
    <div className="ds-request rq-box" onClick={() => field.current?.focus()}>
      {kind && <KindTag type={kind} onClear={props.onClearKind} disabled={isBusy} />}
      <RequestField
        ref={field}
        rows={2}
        data-composer-input=""
        data-takes-tab={props.takesTab ? '' : undefined}
        aria-label={t('welcome.field')}
        maxLength={MAX_PROMPT_CHARS}
        value={value}
        placeholder={props.placeholder}
        onChange={(event) => props.onWrite(event.target.value)}
        onKeyDown={props.onKeyDown}
      />
      <div className="rq-foot">
        {props.materials}
        <RequestSendKeys ready={canSend} />
        <IconButton
          look="primary"
          label={t('welcome.send')}
          testId="request-send"
          disabled={!canSend}
          onClick={props.onSend}
        >
          <ArrowUp size={18} aria-hidden="true" />
        </IconButton>
      </div>
    </div>
  );
}
