// A chat with Vyr: the request, and the page that comes of it.
import { ArrowUp, ArrowUpRight, FileSpreadsheet } from 'lucide-react';
import type { ReactNode } from 'react';
import { AgentMark } from '../../../chat/face/agent-mark.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { STAGE_UI } from '../stage-words.ts';
import type { StageDemo, StageState } from '../steps.ts';
import { useStageUi } from '../view/stage-ui.ts';
import { Rail, TopBar } from './bars.tsx';

/**
 * Shows a chat that moves on with the stage state. While `chatSent` is null there is a greeting;
 * once it holds the request, the talk takes its place, with the files, the text and waiting dots.
 * When `chatQ` is set, the dots give way to the reply, and a card for the finished page appears.
 * The composer stays below throughout and shows a caret only while there is a draft. Nothing is
 * typed or sent here: the state supplies the words, and the `data-at` names let the window's
 * pointer find the send button and the card.
 */
interface ChatSceneProps {
  t: Translate;
  st: StageState;
  demo: StageDemo;
}

export function ChatScene({ t, st, demo }: ChatSceneProps): ReactNode {
  const { s } = useStageUi();
  // The card takes its words from the demo's own title block, not from `st.text`, so it shows the
  // full title whatever the editor has typed so far. A demo without a title block gets the reply
  // but no card.
  const title = demo.blocks.find(({ kind }) => kind === 'title');
  return (
    <>
      <TopBar t={t} crumbs={[t('chat.rail')]} />
      <Rail t={t} place="chat" />
      <div className="stg-room stg-chat">
        {st.chatSent === null ? (
          <div className="stg-hello">
            <AgentMark size={64} />
            <h3>{t('chat.hero.plain')}</h3>
          </div>
        ) : (
          <div className="stg-talk">
            <p className="stg-ask">
              {st.files.map((file) => (
                <small key={file}>
                  <FileSpreadsheet size={16} aria-hidden="true" />
                  {file}
                </small>
              ))}
              {st.chatSent}
            </p>
            <div className="stg-reply">
              <AgentMark size={34} activity={st.chatQ ? 'done' : 'writing'} />
              {st.chatQ ? <p>{s(STAGE_UI.reply)}</p> : <i className="stg-dots" />}
            </div>
            {st.chatQ && title && 'text' in title && (
              <div className="stg-card stg-made" data-at="chat-vyr" data-opens={st.later || undefined}>
                <i />
                <b>{title.text}</b>
                <ArrowUpRight size={20} aria-hidden="true" />
              </div>
            )}
          </div>
        )}
        <div className="stg-composer">
          <p>
            {st.chatDraft || <small>{t('chat.composer.placeholder')}</small>}
            {st.chatDraft && <i className="stg-caret" />}
          </p>
          <span data-at="chat-send" data-on={st.chatDraft !== '' || undefined}>
            <ArrowUp size={20} aria-hidden="true" />
          </span>
        </div>
      </div>
    </>
  );
}
