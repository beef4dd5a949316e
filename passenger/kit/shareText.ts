import { clipboard } from '@/device/clipboard';
import { shareSheet } from '@/device/share';
import type { Shared } from '@/device/share/types';

import { KeltoAlert } from './dialogs/KeltoAlert';

/**
 * Lets the user share a text. If the phone can't share, the text is copied and a dialog says so.
 */
export async function shareText(content: Shared, copied: string, paste: string): Promise<void> {
  if (await shareSheet.open(content)) return;
  await clipboard.copy(content.message);
  KeltoAlert.alert(copied, paste);
}
