import { API_URL } from '@/core/settings';

import { absoluteDriverPhotoUrl, driverPhotoUrl } from './photoAddress';

const service = API_URL.replace('/api/v1', '');

test.each([
  [null, ''],
  ['  ', ''],
  ['DATA:image/png;base64,AA', 'DATA:image/png;base64,AA'],
  ['file:///photo.jpg', 'file:///photo.jpg'],
  ['/API/V1/Uploads/a.jpg', `${service}/API/V1/Uploads/a.jpg`],
  ['/uploads/a.jpg', `${service}/api/v1/uploads/a.jpg`],
  ['uploads\\a.jpg', `${service}/uploads/a.jpg`],
  ['https://old.example.com/uploads/a.jpg?v=1', `${service}/api/v1/uploads/a.jpg?v=1`],
  ['//cdn.example.com/a.jpg', 'https://cdn.example.com/a.jpg'],
  ['https://cdn.example.com/a.jpg', 'https://cdn.example.com/a.jpg'],
  ['/a.jpg', `${service}/a.jpg`],
  ['a.jpg', `${service}/a.jpg`],
])('%p is loaded from %p', (stored, address) => {
  expect(absoluteDriverPhotoUrl(stored)).toBe(address);
});

test('the photo in the driver’s record comes before the account’s', () => {
  const user = { avatarUrl: 'https://a.example.com/account.jpg' };
  const photoUrl = 'https://a.example.com/own.jpg';
  expect(driverPhotoUrl({ avatarUrl: '', photoUrl, user })).toBe(photoUrl);
  expect(driverPhotoUrl({ avatarUrl: null, user })).toBe(user.avatarUrl);
  expect(driverPhotoUrl(undefined)).toBe('');
});
