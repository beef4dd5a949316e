import { API_URL } from '@/core/settings';

import { mediaUrl } from './mediaUrl';

const HOST = API_URL.replace('/api/v1', '');

test.each([
  [undefined, ''],
  ['   ', ''],
  ['https://other.example/uploads/avatars/a.png', 'https://other.example/uploads/avatars/a.png'],
  ['/uploads/avatars/Foto 1.PNG?v=3', `${HOST}/api/v1/client/profile/avatar-file/Foto%201.PNG?v=3`],
  [`${HOST}/uploads/docs/a.pdf`, `${HOST}/api/v1/uploads/docs/a.pdf`],
  ['/API/V1/UPLOADS/a.jpg', `${HOST}/API/V1/UPLOADS/a.jpg`],
  ['/other/a.jpg', `${HOST}/other/a.jpg`],
  ['uploads/a.jpg', 'uploads/a.jpg'],
  ['data:image/png;base64,AA==', 'data:image/png;base64,AA=='],
])('%s is loaded from %s', (value, expected) => {
  expect(mediaUrl(value)).toBe(expected);
});
