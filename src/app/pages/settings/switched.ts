/** The server writes on and off in several forms; what is switched keeps its own. */
const forms: readonly (readonly [unknown, unknown])[] = [
  [0, 1],
  ['0', '1'],
  ['false', 'true'],
];

export function switched(state: unknown, isOn: boolean): unknown {
  const form = forms.find((form) => form.includes(state));
  return form ? form[isOn ? 1 : 0] : isOn;
}
