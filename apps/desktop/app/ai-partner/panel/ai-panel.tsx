// Vyr's panel beside the page: what is selected is changed by asking, and each answer is seen before it lands.

import { ArrowUp, KeyRound, PinOff, Square, Trash2, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { leafOf, segmentsOf } from '#shared/files/drive-path.ts';
import type { ElementSelectionDTO } from '#shared/frame/element-selection.ts';
import type { AiTarget } from '#shared/frame/frame-channels.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { track } from '../../core/analytics/track.ts';
import { useUnsentText } from '../../core/form/unsent-text.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { isTouchOnly } from '../../core/kit/media-query.ts';
import { RequestField } from '../../core/kit/request/request-field.tsx';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { pageState } from '../../editor/reports/page-state.ts';
import { useKeyboardReturn } from '../../editor/view/keyboard-return.ts';
import { useAIPromptAutocomplete } from '../prompts/autocomplete.ts';
import { useAIPromptSuggestion } from '../prompts/suggestions.ts';
import { type ActivityEntry, ActivityList } from './activity-list.tsx';
import {
  applySuggestion,
  clearConversation,
  type PanelOwner,
  panelState,
  sendChatMessage,
  setAutoApply,
  stopAnswer,
  unsentWords,
} from './conversation.ts';
import type { SelectionSnapshot } from './element-now.ts';
import { EmptyPanel, PanelMessageView } from './message-views.tsx';
import { startResize } from './panel-resize.ts';
import { AIProviderSettings } from './provider-settings.tsx';
import './ai-panel.css';

export interface AIPanelProps extends PanelOwner {
  /** The open page; null with none. */
  filePath: string | null;
  /** Another one for each page that opens: one that only gets another name keeps its own. */
  opening?: number | null;
  /** The folder that is selected while no page is open. */
  folderPath: string | null;
  /** An element that requests stay about, whatever is selected. */
  pinned?: SelectionSnapshot | null;
  onUnpin?(): void;
  /** Refuses a request that nobody can answer, and says why. */
  isRefused(): boolean;
  /** False: nothing comes of it, and the person has been told why. */
  onPageChange(prompt: string): boolean;
  onWordsChange(prompt: string): void;
  /** Where elements are changed in the page at once, without a conversation. */
  onElementsChange?(prompt: string, selected: readonly SelectionSnapshot[]): void;
  onAIFolderWork?(folderPath: string, prompt: string): void;
  /** What was asked of Vyr in this workspace and what came of it, oldest first. */
  activity?: readonly ActivityEntry[];
  /** Draws what can be given to Vyr along with a request. */
  materials?: ReactNode;
  /** A person can give their own keys here. */
  hasOwnKeys: boolean;
  onClose(): void;
}

const WIDTH = 376;

export function AIPanel(props: AIPanelProps): ReactNode {
  const { filePath, folderPath, pinned = null, hasOwnKeys, onClose } = props;
  const { t } = useTranslation();
  const { messages, isStreaming, autoApply } = useStore(panelState);
  const [width, setWidth] = useState(WIDTH);
  const [text, setText] = useUnsentText('panel');
  const [showsKeys, setShowsKeys] = useState(false);
  const field = useRef<HTMLTextAreaElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const { selected, words } = useSubject(pinned);
  const subject = words
    ? t('ai.about.words', { words: words.label })
    : selected.length > 1
      ? t('ai.about.several', { count: selected.length })
      : selected[0]
        ? t('ai.about.element', { name: summaryOf(selected[0]) })
        : filePath
          ? t('ai.about.page', { name: nameOf(filePath) })
          : folderPath && t('ai.about.folder', { name: leafOf(folderPath) });
  const context = {
    folderName: folderPath ? leafOf(folderPath) : '',
    fileName: filePath ? nameOf(filePath) : '',
    elementSummary: selected[0] ? summaryOf(selected[0]) : '',
  };
  const { placeholder } = useAIPromptSuggestion('ai-panel', { value: text, context });
  const { ghost, atEnd, accept } = useAIPromptAutocomplete('ai-panel', text, field, setText);

  useEffect(() => {
    document.documentElement.style.setProperty('--vyp-width', `${width}px`);
    document.documentElement.dataset.aiPanel = '';
    return () => void delete document.documentElement.dataset.aiPanel;
  }, [width]);
  useKeyboardReturn();
  useEffect(() => {
    field.current?.focus();
  }, []);
  const unsent = useStore(unsentWords);
  useEffect(() => {
    if (!unsent) return;
    unsentWords.set('');
    setText((now) => [unsent, now].filter(Boolean).join('\n'));
  }, [unsent, setText]);
  useOnePage(filePath, props.opening ?? filePath);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each message moves the end.
  useEffect(() => {
    const box = list.current;
    if (box && box.scrollHeight - box.scrollTop - box.clientHeight < 240) box.scrollTop = box.scrollHeight;
  }, [messages]);

  const send = () => {
    const prompt = text.trim();
    if (!prompt || isStreaming || !subject || props.isRefused()) return;
    setText('');
    if (words) props.onWordsChange(prompt);
    else if (selected.length && props.onElementsChange) props.onElementsChange(prompt, selected);
    else if (selected.length) void sendChatMessage(prompt, selected, props, pinned ? 'pinned' : 'selected');
    else if (filePath) {
      if (!props.onPageChange(prompt)) setText(prompt);
    } else if (folderPath && props.onAIFolderWork) {
      const depth = segmentsOf(folderPath).length;
      track('ai_edit_folder', { properties: { promptLen: prompt.length, depth } });
      trackFeature('ai.folder_agent');
      props.onAIFolderWork(folderPath, prompt);
    }
  };
  /** Where the button stood, the next key would stop the answer. */
  const sendByPress = () => {
    send();
    if (!isTouchOnly() && !isDialogOpen()) field.current?.focus();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Tab' && !event.shiftKey && accept()) event.preventDefault();
  };

  return (
    <aside
      className="vyp"
      aria-label={t('ai.panel')}
      data-testid="ai-panel"
      onKeyDown={(event) => event.key === 'Escape' && !event.defaultPrevented && onClose()}
    >
      <div className="vyp-edge" onPointerDown={(event) => startResize(event, width, setWidth)} />
      <header>
        <h2>{t('ai.panel')}</h2>
        {hasOwnKeys && (
          <IconButton
            label={t('aiProviderSettings.title')}
            aria-pressed={showsKeys}
            onClick={() => setShowsKeys(!showsKeys)}
          >
            <KeyRound size={17} aria-hidden="true" />
          </IconButton>
        )}
        {messages.length > 0 && (
          <IconButton label={t('ai.clear')} onClick={clearConversation}>
            <Trash2 size={17} aria-hidden="true" />
          </IconButton>
        )}
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={18} aria-hidden="true" />
        </IconButton>
      </header>
      {showsKeys && <AIProviderSettings />}
      <div className="vyp-list" ref={list}>
        <ActivityList entries={props.activity ?? []} isOpen={messages.length === 0} />
        {messages.length === 0 && <EmptyPanel />}
        {messages.map((message) => (
          <PanelMessageView
            key={message.id}
            message={message}
            onApply={() => void applySuggestion(message.id, props)}
          />
        ))}
      </div>
      <footer data-toast-avoid="">
        <div className="vyp-about">
          <span title={subject || ''}>{subject || t('ai.about.nothing')}</span>
          {pinned && (
            <IconButton label={t('ai.unpin')} onClick={props.onUnpin}>
              <PinOff size={15} aria-hidden="true" />
            </IconButton>
          )}
          {selected.length === 1 && !words && (
            <label>
              <input
                type="checkbox"
                checked={autoApply}
                onChange={(event) => setAutoApply(event.target.checked)}
              />
              {t('ai.autoApply')}
            </label>
          )}
        </div>
        <div className="vyp-ask">
          <div className="vyp-ghost" aria-hidden="true">
            {atEnd && ghost && (
              <>
                <span>{text}</span>
                {ghost}
              </>
            )}
          </div>
          <RequestField
            ref={field}
            value={text}
            placeholder={placeholder}
            aria-label={t('ai.ask')}
            data-testid="ai-panel-prompt"
            onChange={(event) => setText(event.target.value)}
            onKeyDown={onKeyDown}
            onSend={send}
          />
          {props.materials}
          {isStreaming ? (
            <IconButton label={t('ai.stop')} onClick={stopAnswer}>
              <Square size={12} fill="currentColor" aria-hidden="true" />
            </IconButton>
          ) : (
            <IconButton
              label={t('ai.send')}
              look="primary"
              disabled={!text.trim() || !subject}
              onClick={sendByPress}
            >
              <ArrowUp size={17} aria-hidden="true" />
            </IconButton>
          )}
        </div>
      </footer>
    </aside>
  );
}

/** The conversation belongs to one page: also when that gets another name, or begins afresh. */
function useOnePage(filePath: string | null, opening: unknown): void {
  const shown = useRef({ filePath, opening });
  useEffect(() => {
    const before = shown.current;
    shown.current = { filePath, opening };
    if (before.filePath !== filePath && before.opening !== opening) clearConversation();
  }, [filePath, opening]);
  useEffect(() => clearConversation, []);
}

/** A pinned element comes before whatever is selected. */
function useSubject(pinned: SelectionSnapshot | null) {
  const selection = useSelection();
  return pinned ? { selected: [pinned], words: null } : selection;
}

/** The panel takes the keyboard, and the page's frame then reports no selection: the last one stays what it is about. */
function useSelection(): { selected: readonly ElementSelectionDTO[]; words: AiTarget | null } {
  const selected = useStore(pageState, (now) => now.all);
  const target = useStore(pageState, (now) => now.target);
  return { selected, words: target?.kind === 'text' ? target : null };
}

function summaryOf({ outerHTML, tagName }: SelectionSnapshot): string {
  const words = oneLine(outerHTML.replace(/<[^>]*>?/g, ' '));
  return words.slice(0, 60) || tagName.toLowerCase();
}

function nameOf(path: string): string {
  const leaf = leafOf(path);
  return /^index\.html?$/i.test(leaf) ? (segmentsOf(path).at(-2) ?? leaf) : leaf.replace(/\.html?$/i, '');
}
