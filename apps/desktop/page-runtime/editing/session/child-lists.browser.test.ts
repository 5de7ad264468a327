import { expect, test } from 'vitest';
import { takenBack } from './child-lists.ts';

test('a page end that went unnoticed takes no row along when a change is taken back', () => {
  const list = document.createElement('ul');
  list.innerHTML = '<li>a</li><li>b</li><li>c</li>';
  const rows = [...list.children];
  const observer = new MutationObserver(() => {});
  observer.observe(list, { childList: true });
  const pageEnd = document.createElement('div');
  rows[2]!.before(pageEnd);
  const records = observer.takeRecords();
  pageEnd.remove();
  observer.takeRecords();
  rows[2]!.remove();
  records.push(...observer.takeRecords());
  expect(takenBack([...list.childNodes], records)).toEqual(rows);
});
