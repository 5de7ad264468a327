// Where browsers keep what a person has typed and no file holds yet. The app writes it; the program carries it along when its
// pages get another address.

export const DRAFT_DATABASE = 'lx-drafts';

/** What each store is found by. */
export const DRAFT_STORES = { pages: 'filePath', grounds: 'id' } as const;
