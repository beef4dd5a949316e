/*
 * Checks the letter that stands in for a missing picture, and the recovery after a picture that
 * failed.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { Image } from 'expo-image';

import { ProfileAvatar } from './ProfileAvatar';

// The emoji takes two UTF-16 units, so `name[0]` would cut it in half.
test.each([
  ['ana', 'A'],
  ['😀 Ana', '😀'],
  ['', 'U'],
  [undefined, 'U'],
])('without a picture %s is shown as %s', (name, letter) => {
  render(<ProfileAvatar name={name} size={38} />);
  // 38 × 0.34 = 12.92, rounded to 13.
  expect(screen.getByText(letter)).toHaveStyle({ fontSize: 13 });
});

test('a picture that fails is replaced by the letter, and tried again after another one', () => {
  const avatar = (uri: string) => <ProfileAvatar name="Ana" uri={uri} />;
  render(avatar('data:first'));
  fireEvent(screen.UNSAFE_getByType(Image), 'error');
  expect(screen.getByText('A')).toBeTruthy();

  // Showing the second picture clears the failure, so the first gets another chance.
  for (const uri of ['data:second', 'data:first']) {
    screen.rerender(avatar(uri));
    expect(screen.UNSAFE_getByType(Image).props.source).toBe(uri);
  }
});
