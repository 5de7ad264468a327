// Whose work the program is made with. The build writes the list.

export const CREDITS = '/static/credits.json';
export const LICENCES = '/static/licences.txt';

export interface Credit {
  name: string;
  /** Where its source lies. */
  url: string;
  licence: string;
  use: CreditUse;
}

export type CreditUse =
  | 'screens'
  | 'icons'
  | 'type'
  | 'pages'
  | 'words'
  | 'names'
  | 'files'
  | 'formulas'
  | 'data'
  | 'media'
  | 'together'
  | 'sealing'
  | 'phone'
  | 'ai';
