// How far a section looks back.
import { enumCodec } from '../requests/url-state.ts';

export const DAYS = { 1: 'A day', 7: 'A week', 30: '30 days' } as const;
export const daysCodec = enumCodec(Object.keys(DAYS), '1');
