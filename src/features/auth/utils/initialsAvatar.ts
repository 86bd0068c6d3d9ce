interface Names {
  first_name?: string
  last_name?: string
}

/** An image of the user's initials, or of nobody in particular while a name is missing. */
export function initialsAvatar(user: Names | null): string {
  const [first] = user?.first_name ?? ''
  const [last] = user?.last_name ?? ''
  if (!first || !last) return `${import.meta.env.BASE_URL}img/default-avatar.svg`

  const initials = (first + last)
    .toUpperCase()
    .replace(/[&<>]/g, (mark) => `&#${mark.charCodeAt(0)};`)
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="150" height="150"><rect width="150" height="150" fill="#4CAF50"/><text x="75" y="85" font-family="Arial, sans-serif" font-size="48" fill="white" text-anchor="middle">${initials}</text></svg>`
  // btoa knows no letters beyond Latin-1.
  return `data:image/svg+xml;base64,${btoa(String.fromCharCode(...new TextEncoder().encode(svg)))}`
}
