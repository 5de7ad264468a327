// Where a person writes to Vyr. What stands in it is the open conversation's draft (`store/drafts`): it survives whatever else
// they look at meanwhile.
import { Square } from 'lucide-react';
import {
  type ClipboardEvent,
  type KeyboardEvent,
  type ReactNode,
  useCallback,
  useEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { holdsNamesOnly } from '#shared/files/file-names-only.ts';
import { isLocalContext } from '../../core/host/host.ts';
import type { CreateKindKey } from '../../core/kinds/kinds.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTouchOnly } from '../../core/kit/media-query.ts';
import { RequestField } from '../../core/kit/request/request-field.tsx';
import { isTextEntry } from '../../core/phone/typing.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { nameForBlob } from '../client/admission.ts';
import { useCaretGaze } from '../mood/caret-gaze.ts';
import { chat, threadKey } from '../store/chat-store.ts';
import { changeDraft, type DraftRefusal, drafts, EMPTY_DRAFT } from '../store/drafts.ts';
import { useIsReplying } from '../store/use-replying.ts';
import { AttachButton } from './attach-button.tsx';
import { AttachmentPills } from './attachment-pills.tsx';
import { attachFiles, attachLink, canSend, isUploading } from './attachments.ts';
import { DropVeil, useFileDrop } from './drop-veil.tsx';
import { ReplyBar } from './reply.tsx';
import { SendArrow } from './send-arrow.tsx';
import { TargetChips } from './target-chips.tsx';
import './dock.css';

export interface ChatDockProps {
  /** Of the workspace that the conversation belongs to. */
  slug: string;
  /** Sends the draft; only called when there is something to send and nothing under way. */
  onSend(): void;
  /** Ends the reply that is being written. */
  onStop(): void;
  placeholder?: string;
  /** What this window can make. */
  kinds?: readonly CreateKindKey[];
}

const NO_KINDS: readonly CreateKindKey[] = [];

/** Puts the caret into the field, as after a chip was chosen. */
export function focusDock(): void {
  document.querySelector<HTMLTextAreaElement>('[data-chat-field]')?.focus();
}

/** Whoever writes somewhere else, or has opened a dialog meanwhile, stays there. */
export function offerDock(): void {
  if (!isTouchOnly() && !isDialogOpen() && !isTextEntry(document.activeElement)) focusDock();
}

export function ChatDock({ slug, onSend, onStop, placeholder, kinds = NO_KINDS }: ChatDockProps): ReactNode {
  const { t } = useTranslation();
  const key = useStore(chat, threadKey);
  const draft = useStore(drafts, (all) => all.get(key) ?? EMPTY_DRAFT);
  const isReplying = useIsReplying();
  const field = useRef<HTMLTextAreaElement>(null);
  useCaretGaze(field);
  const mayPress = canSend(draft) && !isReplying;
  const attach = (files: readonly File[]) => {
    void attachFiles(files);
    field.current?.focus();
  };
  const addLink = async (url: string) => {
    await attachLink(url, slug);
    return true;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: who opens a conversation goes on writing there.
  useEffect(offerDock, [key]);
  const stopOnEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !isReplying) return;
    event.preventDefault();
    onStop();
  };
  const send = () => {
    if (mayPress) onSend();
    else if (isUploading(draft) && !isReplying)
      changeDraft(key, { refusal: { code: STILL_UPLOADING, message: '' } });
  };
  const isOld = draft.refusal?.code === STILL_UPLOADING && !isUploading(draft);
  useEffect(() => {
    if (isOld) changeDraft(key, { refusal: null });
  }, [isOld, key]);
  /** Copied text can bring a picture of itself along. */
  const paste = (event: ClipboardEvent) => {
    const { files } = event.clipboardData;
    if (files.length === 0 || !holdsNamesOnly(event.clipboardData.getData('text/plain'), files)) return;
    event.preventDefault();
    attach([...files].map((file) => new File([file], nameForBlob(file.name, file.type), { type: file.type })));
  };

  return (
    <div className="cht-dock" data-toast-avoid="">
      <Drops onFiles={attach} />
      <Refused refusal={draft.refusal} />
      <div
        className="ds-request cht-box"
        onClick={(event) => event.target === event.currentTarget && field.current?.focus()}
      >
        {draft.replyTo && (
          <ReplyBar reply={draft.replyTo} onCancel={() => changeDraft(key, { replyTo: null })} />
        )}
        <AttachmentPills attachments={draft.attachments} />
        <RequestField
          ref={field}
          data-chat-field=""
          data-testid="chat-field"
          aria-label={t('chat.composer.field')}
          placeholder={placeholder ?? t('chat.composer.placeholder')}
          value={draft.text}
          onChange={({ target }) => changeDraft(key, { text: target.value, refusal: null })}
          onKeyDown={stopOnEscape}
          onSend={send}
          onPaste={paste}
        />
        <div className="cht-foot">
          <AttachButton
            onFiles={attach}
            onLink={isLocalContext() ? undefined : addLink}
            onDone={() => field.current?.focus()}
          />
          <TargetChips slug={slug} kinds={kinds} onChange={() => field.current?.focus()} />
          {isReplying ? (
            <IconButton
              className="cht-send"
              look="outline"
              label={t('chat.composer.stop')}
              testId="chat-stop"
              onClick={onStop}
            >
              <Square size={12} fill="currentColor" aria-hidden="true" />
            </IconButton>
          ) : (
            <IconButton
              className="cht-send"
              look="primary"
              label={t('chat.composer.send')}
              testId="chat-send"
              disabled={!mayPress}
              onClick={() => {
                onSend();
                // Where it stood, the next key would stop the answer.
                offerDock();
              }}
            >
              <SendArrow />
            </IconButton>
          )}
        </div>
      </div>
    </div>
  );
}

/** All of the conversation takes files, and is veiled while some are over it. */
function Drops({ onFiles }: { onFiles(files: File[]): void }): ReactNode {
  const area = useRef<HTMLElement | null>(null);
  const [talk, setTalk] = useState<HTMLElement | null>(null);
  const find = useCallback((element: HTMLElement | null) => {
    area.current = element?.closest<HTMLElement>('.cht-talk') ?? element?.parentElement ?? null;
    setTalk(area.current);
  }, []);
  const isOver = useFileDrop(area, onFiles);
  return <span ref={find}>{talk && createPortal(<DropVeil show={isOver} />, talk)}</span>;
}

const STILL_UPLOADING = 'uploading';
const OWN_WORDS = ['unreachable', '409', 'busy', 'too_large', STILL_UPLOADING];
/** The screen says more about these. */
const TOLD_ELSEWHERE = ['chat_limit', 'chat_guest_limit'];

/** Why the last message came back. */
function Refused({ refusal }: { refusal: DraftRefusal | null }): ReactNode {
  const { t } = useTranslation();
  if (!refusal || TOLD_ELSEWHERE.includes(refusal.code)) return null;
  const { code, message } = refusal;
  return (
    <p className="cht-refused" role="alert" data-testid="chat-refused">
      {OWN_WORDS.includes(code) ? t(`chat.refused.${code}`) : message || t('chat.refused.other')}
    </p>
  );
}
