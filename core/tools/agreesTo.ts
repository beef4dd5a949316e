import { systemAlert } from '@/device/system-alert';

/** Asks the user a question with two answers. Closing the alert counts as "no". */
export const agreesTo = (
  title: string,
  message: string,
  answers: { no: string; yes: string },
  show = systemAlert.show,
): Promise<boolean> =>
  new Promise((resolve) => {
    show(
      title,
      message,
      [
        { text: answers.no, style: 'cancel', onPress: () => resolve(false) },
        { text: answers.yes, onPress: () => resolve(true) },
      ],
      { cancelable: true, onDismiss: () => resolve(false) },
    );
  });
