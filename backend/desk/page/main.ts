import { appGroup, connectionGroup } from './appGroup';
import { bodyGroup } from './bodyGroup';
import { demoGroup } from './demoGroup';
import { element } from './elements';
import { mailGroup } from './mailGroup';
import { notificationGroup } from './notificationGroup';
import { paymentGroup } from './paymentGroup';
import { permissionGroup } from './permissionGroup';
import { firstAddress, isBrowser, showAddress } from './phone';
import { movementGroup, placeGroup } from './positionGroups';
import { serviceGroup } from './serviceGroup';
import { serviceNotice } from './serviceWatch';
import { townGroup } from './townGroup';

const BROWSER_COLUMNS = [
  [placeGroup, movementGroup, connectionGroup, notificationGroup, serviceGroup, townGroup],
];

// The columns of the control: first the state of the phone, then what happens to it.
const COLUMNS = [
  [placeGroup, movementGroup, permissionGroup, bodyGroup, townGroup],
  [appGroup, notificationGroup, serviceGroup, paymentGroup, demoGroup],
];

// The browser build has less to control. This page keeps its own address, because a reload at the
// app's address would open the app without the control.
if (!isBrowser) showAddress();
document
  .getElementById('control')
  ?.append(
    serviceNotice(),
    mailGroup(),
    ...(isBrowser ? BROWSER_COLUMNS : COLUMNS).map((groups) =>
      element('div', {}, ...groups.map((make) => make())),
    ),
  );
const screen = document.querySelector('iframe') as HTMLIFrameElement;
screen.src = firstAddress();
