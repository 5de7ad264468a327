// Listens to the person and writes into the page what was said. The microphone is on from one press to the next.
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { DictationPiece } from '#shared/documents/tool-commands.ts';
import { type SpeechHeard, type SpeechRecognizer, useDeviceSpeech } from '../../../core/ai/device-speech.ts';
import { copyText } from '../../../core/host/copy-text.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { type PageOpening, thisOpening } from '../../../editor/frame/page-opening.ts';
import { holdWriting } from '../../../editor/reports/writing-flush.ts';
import { dictationPieces } from './pieces.ts';
import { recognizerClass } from './recognizer.ts';

export type DictationProblem = 'microphone' | 'unavailable' | 'failed';

export interface Dictation {
  speech: ReturnType<typeof useDeviceSpeech>;
  isListening: boolean;
  /** What was understood so far and may still change. */
  interim: string;
  problem: DictationProblem | null;
  start(): void;
  stop(): void;
}

export function useDictation(lang: string): Dictation {
  const speech = useDeviceSpeech();
  const running = useRef<SpeechRecognizer>(null);
  const [isListening, setListening] = useState(false);
  const [interim, setInterim] = useState('');
  const [problem, setProblem] = useState<DictationProblem | null>(null);

  const start = () => {
    const Recognizer = recognizerClass(speech);
    setProblem(Recognizer ? null : 'unavailable');
    if (!Recognizer) return;
    const recognizer = new Recognizer();
    const begun = Date.now();
    const page = thisOpening();
    /** What may still change. When nothing more comes, it was said all the same. */
    let open = '';
    /** It took so long to write down that the person had left the page. */
    let late = '';
    const say = (words: string) => {
      if (!write(page, dictationPieces(words, lang))) late = `${late} ${words.trim()}`.trim();
    };
    const settle = () => {
      if (open) say(open);
      open = '';
    };
    const ended = Promise.withResolvers<void>();
    // Whoever leaves the page in the middle of a sentence has said it all the same.
    const letGo = holdWriting((isEntryKept) => {
      if (isEntryKept) return;
      if (!open) {
        recognizer.stop();
        return ended.promise;
      }
      settle();
      recognizer.onresult = null;
      recognizer.abort();
    });
    Object.assign(recognizer, { lang, continuous: true, interimResults: true });
    recognizer.onresult = ({ resultIndex, results }: SpeechHeard) => {
      const heard = Array.from(results).slice(resultIndex);
      const said = (isFinal: boolean) =>
        heard.filter((result) => result.isFinal === isFinal).map((result) => result[0]!.transcript);
      for (const transcript of said(true)) say(transcript);
      open = said(false).join(' ');
      setInterim(open);
    };
    recognizer.onerror = ({ error }) => {
      // Silence is no fault, and an end that the person asked for isn't one either.
      if (error === 'no-speech' || error === 'aborted') return;
      running.current = null;
      setProblem(PROBLEMS[error] ?? 'failed');
    };
    recognizer.onend = () => {
      settle();
      if (late) offerLate(late);
      letGo();
      ended.resolve();
      setInterim('');
      // A browser stops listening after a while of silence.
      if (running.current === recognizer && Date.now() - begun > SHORTEST_MS) goOn();
      else if (running.current === recognizer || !running.current) {
        running.current = null;
        setListening(false);
      }
    };
    running.current = recognizer;
    setListening(true);
    recognizer.start();
  };
  const goOn = useEffectEvent(start);
  const stop = () => {
    const recognizer = running.current;
    running.current = null;
    recognizer?.stop();
    setListening(false);
  };
  useEffect(
    () => () => {
      const recognizer = running.current;
      running.current = null;
      // What was said until now is still written, in the page that it is for.
      recognizer?.stop();
    },
    [],
  );
  return { speech, isListening, interim, problem, start, stop };
}

const SHORTEST_MS = 1000;
const MOST_PIECES = 40;
const LONGEST_TEXT = 2000;
const LATE_STAYS_MS = 30_000;
const MOST_SHOWN = 120;

const PROBLEMS: Record<string, DictationProblem> = {
  'not-allowed': 'microphone',
  'audio-capture': 'microphone',
  'service-not-allowed': 'unavailable',
  'language-not-supported': 'unavailable',
  unavailable: 'unavailable',
};

/** They can be pasted where they belong. */
function offerLate(words: string): void {
  const action = { label: t('dictation.copyLate'), onClick: () => void copyText(words) };
  const shown = words.length > MOST_SHOWN ? `${words.slice(0, MOST_SHOWN)}…` : words;
  showToast(t('dictation.late', { words: shown }), { kind: 'warning', durationMs: LATE_STAYS_MS, action });
}

/** In calls of the size that the page takes. False when the page isn't open any more. */
function write(page: PageOpening, pieces: readonly DictationPiece[]): boolean {
  const all = pieces.flatMap((piece): DictationPiece[] =>
    'text' in piece && piece.text.length > LONGEST_TEXT
      ? (piece.text.match(/\S.{0,1998}(?=\s|$)/gsu) ?? []).map((text) => ({ text }))
      : [piece],
  );
  for (let at = 0; at < all.length; at += MOST_PIECES) {
    const value = JSON.stringify(all.slice(at, at + MOST_PIECES));
    if (!page.send('toolbar:action', { command: 'docDictate', value })) return false;
  }
  return true;
}
