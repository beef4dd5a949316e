const ELSEWHERE = ['/mode', '/login', '/register', '/application'];

/** Whether the screen at this path is one of the driver's. */
export const isDriverPath = (path: string) =>
  !path.startsWith('/passenger') && !ELSEWHERE.includes(path);
