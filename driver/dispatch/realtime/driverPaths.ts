const ELSEWHERE = ['/mode', '/login', '/register', '/application'];

/** Whether the screen at this path belongs to who drives. */
export const isDriverPath = (path: string) =>
  !path.startsWith('/passenger') && !ELSEWHERE.includes(path);
