import { readdirSync } from 'node:fs';

import { journey, PASSWORD } from './journey';
import { signIn } from './signIn';

const ADDRESSES = readdirSync('screens', { recursive: true, encoding: 'utf8' })
  .filter((file) => !/_layout|\+|\.web\./.test(file))
  .map((file) => `/${file.replace(/\.tsx$/, '').replace(/\/?index$/, '')}`.replace('[id]', 'x'));

// The bundle is cut into files by what routes share: a missing piece shows only where it is needed.
journey('every address of the browser build opens', async ({ open }) => {
  const browser = await open('web', '/login');
  await signIn(browser, 'mixta@example.com', PASSWORD);
  const { page } = browser;
  const others = await Promise.all(Array.from({ length: 3 }, () => page.context().newPage()));
  const waiting = [...ADDRESSES];
  const visit = async (tab: typeof page) => {
    for (let address = waiting.pop(); address; address = waiting.pop()) {
      await tab.goto(new URL(address, page.url()).href);
      await tab.locator('#root').getByText(/\S/).first().waitFor();
    }
  };
  others.forEach((tab) => tab.on('pageerror', (error) => browser.errors.push(String(error))));
  await Promise.all([page, ...others].map(visit));
});
