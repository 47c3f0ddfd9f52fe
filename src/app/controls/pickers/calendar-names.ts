/** The names of months and weekdays. Their labels hold a list: "['Jan', 'Feb', …]". */

const months = [
  ...['January', 'February', 'March', 'April', 'May', 'June'],
  ...['July', 'August', 'September', 'October', 'November', 'December'],
];
const weekdays = ['Su', 'Mo', 'Tu', 'We', 'Th', 'Fr', 'Sa'];

function listIn(label: string, fallback: string[]): string[] {
  const names = label.replace('[', '').replace(']', '').replace(/[' ]/g, '').split(',');
  return names.length > 1 ? names : fallback;
}

export function monthNames(label: string): string[] {
  return listIn(label, months);
}

/** From Monday on; the label begins with Sunday. */
export function weekdayNames(label: string): string[] {
  const [sunday = '', ...others] = listIn(label, weekdays);
  return [...others, sunday];
}
