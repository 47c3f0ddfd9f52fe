import { expect, test } from 'vitest';
import { withNews, type EditCalf } from './edit-calf';

test('a save leaves alone what others have changed since the edit began', () => {
  const original: EditCalf = {
    CALF_iso: '7',
    has_right: false,
    ...{ CALF_number: 12, CALF_age: 9, CALF_birth: 0, CALF_grp: 1, CALF_lom: undefined },
  };
  const edited = { ...original, CALF_number: 13, activate_has_right: true };
  const record = { CALF_number: 14, CALF_age: '10', CALF_grp: '1', CALF_lom: '276000912345678' };
  expect(withNews(edited, original, record)).toMatchObject({
    ...{ CALF_number: 13, CALF_age: 10, CALF_grp: 1, CALF_lom: '276000912345678' },
    activate_has_right: true,
  });
  expect(withNews(edited, original)).toEqual(edited);
});
