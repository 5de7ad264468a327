// Where nothing is open yet: the composer, and three ways around it. Without any AI the ways are all there is.
import { FilePlus, FolderInput, FolderOpen, LayoutTemplate, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useAIPromptAutocomplete } from '../../ai-partner/prompts/autocomplete.ts';
import type { CreateKindKey } from '../../core/kinds/kinds.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import { holdQuietModal } from '../../core/kit/dialogs/quiet-modal.ts';
import { RequestField } from '../../core/kit/request/request-field.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { uploadWord } from '../../core/words/upload-word.ts';
import { MAX_PROMPT_CHARS } from '../links/prompt-limits.ts';
import { type Arrival, ArrivalView } from './arrival-view.tsx';
import { FullNote } from './full-note.tsx';
import { RequestHeadline } from './headline.tsx';
import { RequestComposer } from './request-composer.tsx';
import { keepStreamRequest, recallStreamRequest } from './request-recall.ts';
import './composer.css';

export interface EmptyStateProps {
  /** It stands within a generation's screen. */
  composerEmbedded?: boolean;
  /** It lies over the screen that the person came from, and leads back there. */
  onComposerClose?(): void;
  /** Somebody can answer requests. */
  canAsk: boolean;
  aiBusy: boolean;
  kinds: readonly CreateKindKey[];
  onboardingPrompt?: string;
  onAICreate(prompt: string, kind: CreateKindKey | null): void;
  materials?: ReactNode;
  arrival?: Arrival | null;
  onArrivalOpen?(): void;
  /** An empty page to write in. */
  onBlankPage?(): void;
  onOpenFile(): void;
  /** Absent where there are no templates. */
  onBrowseTemplates?(): void;
  onImportProject(): void;
  /** What else waits for the person, below the ways. */
  waiting?: ReactNode;
}

export function EmptyState(props: EmptyStateProps): ReactNode {
  const { arrival, aiBusy, onArrivalOpen, onComposerClose } = props;
  const [isOpened, setOpened] = useState(false);
  const hasArrived = arrival && !aiBusy && !isOpened;
  const open = () => {
    setOpened(true);
    onArrivalOpen?.();
  };
  const shown = hasArrived ? <ArrivalView arrival={arrival} onOpen={open} /> : <Body {...props} />;
  if (onComposerClose) {
    return (
      <Over isWide={Boolean(hasArrived)} onClose={onComposerClose}>
        {shown}
      </Over>
    );
  }
  if (hasArrived || props.composerEmbedded) return shown;
  return (
    <div className="cr-page" data-testid="create-view">
      {shown}
    </div>
  );
}

/** `isWide`: what has arrived fills the window. */
function Over(props: { isWide: boolean; onClose(): void; children: ReactNode }): ReactNode {
  const { isWide, onClose, children } = props;
  const { t } = useTranslation();
  const frame = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLElement>(null);
  useEffect(holdQuietModal, []);
  useLayoutEffect(() => {
    field.current = frame.current?.querySelector<HTMLElement>('[data-composer-input]') ?? null;
  }, []);
  useDialogA11y(frame, { onClose, initialFocusRef: field });
  return (
    <div className="cr-veil" data-testid="create-composer-overlay-backdrop">
      <div
        ref={frame}
        className="cr-dialog"
        data-wide={isWide || undefined}
        role="dialog"
        aria-modal="true"
        aria-label={t('welcome.headingPrefix')}
        data-testid="create-composer-overlay"
      >
        {children}
        <IconButton
          className="cr-close"
          label={t('common.close')}
          testId="create-composer-close"
          onClick={onClose}
        >
          <X size={18} aria-hidden="true" />
        </IconButton>
      </div>
    </div>
  );
}

function Body(props: EmptyStateProps): ReactNode {
  const { t } = useTranslation();
  const { canAsk, composerEmbedded, aiBusy, kinds, onboardingPrompt, onAICreate, materials } = props;
  return (
    <div className="cr-body">
      {canAsk && composerEmbedded && <EmbeddedField {...props} />}
      {canAsk && !composerEmbedded && (
        <RequestComposer
          seed={onboardingPrompt}
          kinds={kinds}
          isBusy={aiBusy}
          materials={materials}
          onCreate={onAICreate}
        />
      )}
      {!canAsk && <RequestHeadline text={t('welcome.headingWithout')} />}
      <div className="cr-ways">
        {props.onBlankPage && (
          <Button look={canAsk ? 'outline' : 'primary'} testId="first-page" onClick={props.onBlankPage}>
            <FilePlus size={17} aria-hidden="true" />
            {t('drive.newBlankPage')}
          </Button>
        )}
        {props.onBrowseTemplates && (
          <Button look="outline" testId="browse-templates" onClick={props.onBrowseTemplates}>
            <LayoutTemplate size={17} aria-hidden="true" />
            {t('welcome.templates')}
          </Button>
        )}
        <Button look="outline" onClick={props.onOpenFile}>
          <FolderOpen size={17} aria-hidden="true" />
          {t('welcome.openFile')}
        </Button>
        <Button look="outline" onClick={props.onImportProject}>
          <FolderInput size={17} aria-hidden="true" />
          {t(uploadWord('drive.uploadFiles'))}
        </Button>
      </div>
      {props.waiting}
    </div>
  );
}

/** A line that is completed while it is typed. Enter sends it; until then the next composer has it, too. */
function EmbeddedField({ onboardingPrompt, aiBusy, onAICreate }: EmptyStateProps): ReactNode {
  const { t } = useTranslation();
  const field = useRef<HTMLTextAreaElement>(null);
  const [value, setValue] = useState(() => onboardingPrompt || (recallStreamRequest() ?? ''));
  const write = (text: string) => {
    setValue(text);
    keepStreamRequest({ text });
  };
  const { ghost, atEnd, accept } = useAIPromptAutocomplete('new-page', value, field, write);
  const onKeyDown = (event: KeyboardEvent) => {
    const takes = !event.shiftKey && (event.key === 'Tab' || (event.key === 'ArrowRight' && atEnd));
    if (takes && ghost && accept()) event.preventDefault();
  };
  const send = () => {
    if (value.trim() && !aiBusy) onAICreate(value.trim(), null);
  };
  return (
    <>
      <label className="ds-request rq-embedded">
        <span className="rq-ghost" aria-hidden="true">
          <span>{value}</span>
          {atEnd && ghost}
        </span>
        <RequestField
          ref={field}
          data-composer-input=""
          maxLength={MAX_PROMPT_CHARS}
          data-takes-tab={ghost ? '' : undefined}
          aria-label={t('welcome.field')}
          placeholder={t('welcome.field')}
          value={value}
          onChange={(event) => write(event.target.value)}
          onKeyDown={onKeyDown}
          onSend={send}
        />
      </label>
      <FullNote text={value} />
    </>
  );
}
