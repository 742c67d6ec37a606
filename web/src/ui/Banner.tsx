/** The picture over a door. Link previews know it as a PNG, which takes nine times as long to arrive. */
export function Banner({ alt }: { alt: string }) {
  return (
    <picture>
      <source type="image/webp" srcSet="/banner.webp" />
      <img src="/banner.png" width={1200} height={630} alt={alt} />
    </picture>
  )
}
