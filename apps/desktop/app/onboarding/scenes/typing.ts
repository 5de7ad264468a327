// How a text is typed in a scene: letter by letter, or whole where a script is written otherwise.
import { useMemo } from 'react';
import { type SceneLoop, typedCount } from './loop.ts';

const MOST_STEPS = 24;

/** Their letters change with those that follow, or come out of a keyboard's suggestions. */
const WHOLE_WORDS = new Set(['ja', 'ko', 'zh', 'zh-tw', 'yue', 'ar', 'ur', 'hi', 'mr', 'bn', 'ta', 'te']);

const letters = new Intl.Segmenter();

/** An accent stays with its letter, and a family of emoji together. */
export function graphemes(text: string): string[] {
  return Array.from(letters.segment(text), ({ segment }) => segment);
}

export function typesLetterByLetter(locale: string): boolean {
  return !WHOLE_WORDS.has(locale);
}

/** A long text takes more than one letter with each step. */
export function typeSteps(letterCount: number): number {
  return Math.min(Math.max(letterCount, 1), MOST_STEPS);
}

export function revealedChars(taken: number, steps: number, letterCount: number): number {
  return Math.round((taken * letterCount) / steps);
}

export interface Typed {
  shown: string;
  done: boolean;
  started: boolean;
  byLetter: boolean;
  /** How many typing beats the loop needs. */
  steps: number;
}

export function useTyping(loop: SceneLoop, phase: string, text: string, locale: string): Typed {
  const all = useMemo(() => graphemes(text), [text]);
  const byLetter = typesLetterByLetter(locale);
  const steps = byLetter ? typeSteps(all.length) : 1;
  const taken = typedCount(loop, phase, 'type', steps);
  const shown = byLetter ? revealedChars(taken, steps, all.length) : taken && all.length;
  return {
    shown: all.slice(0, shown).join(''),
    done: shown === all.length,
    started: shown > 0,
    byLetter,
    steps,
  };
}
