/** The list is without this item from now on, and nothing else goes. Answers false when somebody had taken it off before. */
export function takeOff<Item>(list: Item[], item: Item): boolean {
  const at = list.indexOf(item);
  if (at === -1) return false;
  list.splice(at, 1);
  return true;
}
