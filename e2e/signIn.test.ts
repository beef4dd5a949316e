import { journey, PASSWORD } from './journey';
import { signIn } from './signIn';

journey(
  'a driver chooses the mode, signs in, and is still signed in tomorrow',
  async ({ open }) => {
    const phone = await open('driver');
    await phone.app.getByLabel('Siguiente modo').click();
    await phone.app.getByLabel('Elegir modo conductor').click();
    await signIn(phone, 'mixta@example.com', PASSWORD);
    await phone.app.waitForURL('**/home');

    await phone.page.reload();
    await phone.app.waitForURL('**/home');
  },
);
