// The colours by which the console says how a thing stands: one for its text, its background, its border and its dot.
import './tones.css';

export type Tone = 'neutral' | 'good' | 'info' | 'warn' | 'bad' | 'muted';

/** Spread into an element: what is in it may use `--sa-text`, `--sa-back`, `--sa-border` and `--sa-dot`. */
export const toned = (tone: Tone = 'neutral') => ({ 'data-sa-tone': tone });
