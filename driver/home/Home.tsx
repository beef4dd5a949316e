import { HomeScreen } from './HomeScreen';
import { phoneWays } from './phoneWays';

/** The driver's main screen on the phone. */
export default function Home() {
  return <HomeScreen ways={phoneWays} />;
}
