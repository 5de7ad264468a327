// The staff's lists go out page by page.
import { LIST_PAGE, type ListPage, type ListQuery } from '#shared/service/partners/staff-lists.ts';

/** What was sent again stands among the new ones. */
export function newestFirst<Sent extends { createdAt: string }>(sent: readonly Sent[]): Sent[] {
  return sent.toReversed().sort((a, b) => b.createdAt.localeCompare(a.createdAt));
}

/** The asked page of those that the query is about; `row` is called for these alone. */
export function pageOf<Item extends { status: string }, Row>(
  items: readonly Item[],
  query: URLSearchParams,
  row: (item: Item) => Row,
): ListPage<Row> {
  const { status, page } = Object.fromEntries(query) as { [Name in keyof ListQuery]?: string };
  const found = status ? items.filter((item) => item.status === status) : items;
  const from = (Math.max(1, Math.trunc(Number(page)) || 1) - 1) * LIST_PAGE;
  return { items: found.slice(from, from + LIST_PAGE).map(row), total: found.length };
}
