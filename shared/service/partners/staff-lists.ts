// The lists in which staff see partners, their applications and their work. The service filters them and answers page by page.

/** So many rows has a page. */
export const LIST_PAGE = 100;

export interface ListQuery {
  /** All statuses without it. */
  status?: string;
  /** The first one is 1. */
  page?: number;
}

export interface ListPage<Row> {
  items: Row[];
  /** On all pages together. */
  total: number;
}
