// What other areas add to the header of the responses screen: buttons beside the exports, and strips below the title.
import type { ComponentType } from 'react';
import type { ResponsesReading } from './reading.ts';

export interface HeaderPart {
  id: string;
  isOffered(reading: ResponsesReading): boolean;
  Part: ComponentType<{ reading: ResponsesReading }>;
}

export const HEADER_BUTTONS: readonly HeaderPart[] = [];

export const HEADER_STRIPS: readonly HeaderPart[] = [];
