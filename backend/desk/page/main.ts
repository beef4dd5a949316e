import { appGroup, connectionGroup } from './appGroups';
import { mailGroup } from './mailGroup';
import { permissionGroup } from './permissionGroup';
import { showAddress } from './phone';
import { movementGroup, placeGroup } from './positionGroups';

// In this order beside the phone; a new group joins the list.
const GROUPS = [placeGroup, movementGroup, connectionGroup, appGroup, permissionGroup, mailGroup];

showAddress();
document.getElementById('control')?.append(...GROUPS.map((make) => make()));
const screen = document.querySelector('iframe') as HTMLIFrameElement;
screen.src = location.pathname + location.search + location.hash;
